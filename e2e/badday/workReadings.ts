import type { Locator, Page } from "@playwright/test";
import { waitingRow } from "../cards/cards.ts";
import { openChat } from "./readings.ts";

/** What a page lists of the work in a chat, each entry with its state. */
export interface Listed {
  /** By the ID of the first message. */
  topics: Record<string, string>;
  goals: Record<string, string>;
  /** What asks for the user, by the alphabet. */
  waiting: string[];
}

interface WorkReading {
  listed: Listed;
  /** All that it says of them: the rows of the topics, and each goal in full. */
  texts: Record<string, string>;
}

const PASSING = "time, .count, .chip-status, .faces";
/** What is listed can go away under the hand. Then the next reading counts. */
const BRIEFLY = { timeout: 2000 };

export async function readWork(page: Page, roomId: string): Promise<WorkReading> {
  const waiting = await listWaiting(page);
  await openChat(page, roomId);
  const texts: WorkReading["texts"] = {};
  const topics = await readTopics(page, texts);
  await page.getByTestId("tab-goals").click();
  const goals: Listed["goals"] = {};
  for (const row of await page.getByTestId("goal-row").all()) {
    const rootId = await attributeOf(row, "data-goal-id");
    if (!(await press(row.getByRole("button").first()))) continue;
    texts[rootId] = await textOf(page.getByTestId("goal-page"));
    await page.getByTestId("button-goal-back").click();
    const [title] = await row.locator("b").allTextContents();
    const [status = ""] = await row.getByTestId("goal-status").allTextContents();
    goals[rootId] = `${title}: ${GOAL_STATES[status]}`;
  }
  await page.getByTestId("tab-chat").click();
  return { listed: { topics, goals, waiting }, texts };
}

export async function listWaiting(page: Page): Promise<string[]> {
  const row = waitingRow(page);
  if (!(await row.isVisible()) || !(await press(row))) return [];
  await page.getByTestId("waiting-for-you-page").waitFor();
  return (await page.locator(".waiting-list .ask").allTextContents()).toSorted();
}

function press(button: Locator): Promise<boolean> {
  return button.click(BRIEFLY).then(
    () => true,
    () => false,
  );
}

const GOAL_STATES: Record<string, string> = { "In progress": "working", Done: "done", Dropped: "dropped" };

/** The list of a chat's topics, with those that are done. */
export async function openTopics(page: Page): Promise<Locator> {
  const panel = page.getByTestId("topics-panel");
  if (!(await panel.isVisible())) await page.getByTestId("topic-summary").click();
  await panel.waitFor();
  const done = panel.getByTestId("button-show-done");
  if ((await done.isVisible()) && (await done.getAttribute("aria-expanded")) === "false") await press(done);
  return panel;
}

async function readTopics(page: Page, texts: WorkReading["texts"]): Promise<Listed["topics"]> {
  const panel = await openTopics(page);
  const topics: Listed["topics"] = {};
  for (const row of await panel.getByTestId("topic-row").all()) {
    const rootId = await attributeOf(row, "data-root-id");
    const [title] = await row.locator("b").allTextContents();
    topics[rootId] = `${title}: ${await attributeOf(row.getByTestId("topic-status"), "data-status")}`;
    texts[rootId] = await textOf(row);
  }
  await page.getByTestId("button-topics-close").click();
  return topics;
}

const attributeOf = async (part: Locator, name: string): Promise<string> =>
  (await part.getAttribute(name, BRIEFLY).catch(() => null)) ?? "";

const textOf = (part: Locator): Promise<string> => part.evaluate(readText, PASSING, BRIEFLY).catch(() => "");

/** Runs in the page. */
function readText(element: Element, passing: string): string {
  const copy = element.cloneNode(true) as HTMLElement;
  for (const each of copy.querySelectorAll(passing)) each.remove();
  return copy.textContent.replaceAll(/\s+/g, " ").trim();
}

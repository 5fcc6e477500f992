import type { Locator, Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";

/** The ID of a message, and all that its row says. */
type Row = [id: string, text: string];

/** What a page shows of a chat, so that two pages can be compared. */
interface Reading {
  row: string;
  /** The newest first. */
  pins: string[];
  messages: Row[];
  threads: string[];
  /** By the ID of their root. */
  inThreads: Record<string, Row[]>;
}

/** What is new, mentions among it, and the faces beside a thread, which depend on what this device has seen. */
const PASSING =
  ".rule, .count, .thread-badge b, .faces, time, .float, [role=status], .reaction-tip, .mentions-you > .bubble-line:not(.quiet)";

/** Reads a chat from its beginning, and each of its threads. `firstId` is its first event. */
export async function readChat(page: Page, roomId: string, firstId: string): Promise<Reading> {
  await openChat(page, roomId);
  const messages = await readWholeTimeline(page, firstId);
  const pins = await readPins(page);
  const list = page.getByTestId("threads-list");
  const close = page.getByTestId("button-thread-close");
  if (await close.isVisible()) await close.click();
  await page.getByTestId("button-toggle-threads").click();
  await list.waitFor();
  const threads = await settled(() => textsOf(list.locator(".thread-row")));
  const inThreads: Reading["inThreads"] = {};
  for (let place = 0; place < threads.length; place += 1) {
    await list.locator(".thread-row").nth(place).click();
    const thread = page.getByTestId("thread-scroll");
    await thread.waitFor();
    const rootId = (await page.getByTestId("topic-bar").getAttribute("data-root-id")) ?? "";
    inThreads[rootId] = await settled(() => readRows(thread));
    await page.getByTestId("button-thread-back").click();
  }
  await close.click();
  const [row = ""] = await textsOf(page.getByTestId(`room-${roomId}`));
  return { row, pins, messages, threads, inThreads };
}

export async function openChat(page: Page, roomId: string): Promise<void> {
  const conversation = page.locator(`[data-testid="conversation"][data-room-id="${roomId}"]`);
  if (!(await conversation.isVisible())) await page.getByTestId(`room-${roomId}`).click();
  await conversation.getByTestId("timeline-scroll").waitFor();
}

async function readWholeTimeline(page: Page, firstId: string): Promise<Row[]> {
  const list = page.getByTestId("conversation").getByTestId("timeline-scroll");
  await list.hover();
  await expect(async () => {
    await page.mouse.wheel(0, -20_000);
    await expect(list.locator(`[data-event-id="${firstId}"]`)).toBeAttached({ timeout: 1000 });
    await expect(list.locator(".row-to-come")).toHaveCount(0, { timeout: 1000 });
  }).toPass({ timeout: 60_000 });
  return await settled(() => readRows(list));
}

async function readPins(page: Page): Promise<string[]> {
  const banner = page.getByTestId("pinned-banner");
  if (!(await banner.isVisible())) return [];
  await banner.getByRole("button").last().click();
  const sheet = page.getByRole("dialog", { name: "Pinned messages" });
  await expect(sheet).not.toContainText("tap to load");
  const pins = await settled(() => textsOf(sheet.getByRole("listitem")));
  await page.keyboard.press("Escape");
  await sheet.waitFor({ state: "hidden" });
  return pins;
}

/** What stays the same for a moment. */
async function settled<Value>(read: () => Promise<Value>): Promise<Value> {
  let before = JSON.stringify(await read());
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, 400));
    const value = await read();
    const now = JSON.stringify(value);
    if (now === before) return value;
    before = now;
  }
}

function readRows(within: Locator): Promise<Row[]> {
  return within.evaluate((list, passing) => {
    const entries = [...list.querySelectorAll<HTMLElement>("[data-event-id]")].map((row) => {
      const copy = row.cloneNode(true) as HTMLElement;
      for (const part of copy.querySelectorAll(passing)) part.remove();
      for (const own of copy.querySelectorAll("[aria-pressed=true]")) own.append(" mine");
      return [row.dataset.eventId ?? "", copy.textContent.replaceAll(/\s+/g, " ").trim()] satisfies Row;
    });
    return entries.filter(([, text]) => text);
  }, PASSING);
}

function textsOf(rows: Locator): Promise<string[]> {
  return rows.evaluateAll(
    (elements, passing) =>
      elements.map((element) => {
        const copy = element.cloneNode(true) as HTMLElement;
        for (const part of copy.querySelectorAll(passing)) part.remove();
        return copy.textContent.replaceAll(/\s+/g, " ").trim();
      }),
    PASSING,
  );
}

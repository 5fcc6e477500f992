/*
 * Tries creating, saving and deleting agents when the directory's reply is lost, slow or an error,
 * and when another device still shows an agent that has been deleted. Each test sets an intercept,
 * acts through the page, prints what the page says, then lifts the intercept and in most cases
 * tries again. The list from mine tells what the directory really holds, which can differ from
 * what the page believes after a lost reply. Outcomes are printed for reading rather than
 * asserted.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { callDirectory, DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { allowed, mine, read, test } from "../agents/steps.ts";

const sheetOf = (page: Page) => page.getByTestId("allow-computer-sheet");
const pageOf = async (page: Page) => (await page.locator("body").innerText()).replace(/\n+/g, " | ").slice(0, 900);
/**
 * User ids contain characters such as @ and a colon, so the id is encoded to stay a single path
 * segment.
 */
const at = (id: string) => `/agents/${encodeURIComponent(id)}`;

test("delete lost / elsewhere", async ({ front, person, anotherDevice, agent, connect }) => {
  const ann = await person("ann");
  const home = await anotherDevice(ann);
  const [scout, wren] = [await agent(ann, "Scout"), await agent(ann, "Wren")];
  // Both devices show Scout before the deletion, so home is left on the page of an agent that is
  // then deleted from the other device.
  await ann.page.goto(at(scout.userId)); await home.page.goto(at(scout.userId));
  await expect(ann.page.getByTestId("text-agent-name")).toBeVisible();
  await expect(home.page.getByTestId("text-agent-name")).toBeVisible();
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/delete` ? "lose" : undefined));
  await ann.page.getByTestId("button-delete-agent").click();
  await ann.page.getByTestId("button-confirm-delete-agent").click();
  await ann.page.waitForTimeout(3000);
  // Two agents were made, so a count of 1 means that the deletion took effect although its reply
  // was lost, and 2 means that it did not.
  console.log("DELETE LOST:", ann.page.url(), await pageOf(ann.page), (await mine(front.origin, ann)).length);
  undo();
  // Tried again only if the dialog is still open; otherwise the click would wait for a button that
  // isn't there.
  if (await ann.page.getByTestId("button-confirm-delete-agent").isVisible()) {
    await ann.page.getByTestId("button-confirm-delete-agent").click();
    await ann.page.waitForTimeout(2000);
    console.log("AGAIN:", ann.page.url(), await pageOf(ann.page));
  }
  console.log("HOME:", await pageOf(home.page));
  // Saves a change to the agent from the device that took no part in deleting it.
  await home.page.getByTestId("input-agent-name").fill("X");
  await home.page.getByTestId("button-save-agent").click();
  await home.page.waitForTimeout(1500);
  console.log("HOME after save:", await pageOf(home.page));
  // A second reading about 12.5 seconds after the save catches a page that corrects itself only
  // later.
  await home.page.waitForTimeout(11000);
  console.log("HOME later:", await pageOf(home.page));
});

test("save lost", async ({ front, person, agent }) => {
  const ann = await person("ann");
  const scout = await agent(ann, "Scout");
  await ann.page.goto(at(scout.userId));
  await ann.page.getByTestId("input-agent-name").fill("Ranger");
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/update` ? "lose" : undefined));
  await ann.page.getByTestId("button-save-agent").click();
  await ann.page.waitForTimeout(1500);
  console.log("SAVE LOST:", await pageOf(ann.page));
  undo();
  // The same form is saved again with replies restored, which shows how the page copes if the
  // first update had already been applied.
  await ann.page.getByTestId("button-save-agent").click();
  await ann.page.waitForTimeout(1500);
  console.log("SAVE AGAIN:", await pageOf(ann.page));
});

test("directory gone", async ({ front, person, agent }) => {
  const ann = await person("ann");
  const scout = await agent(ann, "Scout");
  // Three ways to fail: a server error, a dropped connection, and a 404 whose body says the
  // endpoint is unknown. The const assertion keeps "drop" a literal type instead of widening it to
  // string.
  for (const verdict of [{ status: 500 }, "drop" as const, { status: 404, body: { errcode: "M_UNRECOGNIZED", error: "x" } }]) {
    const undo = front.intercept(({ path }) => (path.startsWith(DIRECTORY) ? verdict : undefined));
    // Clears stored entries with "agents" in their key, so the page can't fill itself from what an
    // earlier pass saved. Object.keys returns a fixed list, so removing entries inside the loop
    // skips none. The log call here writes to the page's console, not the test's.
    await ann.page.evaluate(() => { for (const k of Object.keys(localStorage)) if (/agents/.test(k)) { console.log(k); localStorage.removeItem(k); } });
    await ann.page.goto(at(scout.userId));
    await ann.page.waitForTimeout(3500);
    console.log("GONE page", JSON.stringify(verdict), await pageOf(ann.page));
    // Gives gone-500.png, gone-drop.png and gone-404.png.
    await ann.page.screenshot({ path: `/tmp/j/b5p/gone-${typeof verdict === "string" ? verdict : verdict.status}.png` });
    await ann.page.goto("/agents/new");
    await ann.page.getByTestId("input-agent-name").fill("Falcon");
    await ann.page.getByTestId("input-agent-name").press("Enter");
    await ann.page.waitForTimeout(2500);
    console.log("GONE new", await pageOf(ann.page));
    // Lifted within each pass so that the next verdict doesn't meet this one still in place.
    undo();
  }
});

test("create: leave and come back", async ({ front, person }) => {
  const ann = await person("ann");
  const { page } = ann;
  await page.goto("/agents/new");
  await page.getByTestId("input-agent-name").fill("Falcon");
  // Three seconds is meant to outlast the next two clicks, so the form is left and reopened while
  // the first create is still waiting.
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/create` ? { delayMs: 3000 } : undefined));
  await page.getByTestId("button-create-agent").click();
  await page.getByTestId("button-settings-back").click();
  await page.getByTestId("button-add-agent").click();
  console.log("BACK:", await page.getByTestId("input-agent-name").inputValue(), await page.getByTestId("button-create-agent").isEnabled());
  // A second create is sent only if the reopened form allows it. The seven seconds after it cover
  // two delays of three seconds, and the list then shows whether one Falcon was made or two.
  if (await page.getByTestId("button-create-agent").isEnabled()) await page.getByTestId("button-create-agent").click();
  await page.waitForTimeout(7000);
  undo();
  console.log("MADE", (await mine(front.origin, ann)).map((a) => a.user_id), page.url());
  // lost create
  await page.goto("/agents/new");
  await page.getByTestId("input-agent-name").fill("Osprey");
  const undo2 = front.intercept(({ path }) => (path === `${DIRECTORY}/create` ? "lose" : undefined));
  await page.getByTestId("button-create-agent").click();
  await page.waitForTimeout(3000);
  console.log("LOST CREATE", await pageOf(page));
  undo2();
  // An address still ending in /new means that the page never moved on after the lost reply, so
  // create is pressed again. The final list shows whether that made a second agent.
  if (page.url().endsWith("/new")) await page.getByTestId("button-create-agent").click();
  await page.waitForTimeout(3000);
  console.log("MADE", (await mine(front.origin, ann)).map((a) => a.user_id), page.url());
});

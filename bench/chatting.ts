/*
 * Measures how quickly chats open and how quickly a sent message shows, first with two fresh chats
 * and then with a long one scrolled far back. Both functions prepare their rooms, let the work
 * that follows a message die down, and then repeat each measurement one run after another. The
 * order matters: the later measurements look for texts that the earlier ones have left in the
 * chat. Sending is shared by both and needs the right chat to be open already.
 */
import type { Page } from "@playwright/test";
import { callHomeserver } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { makeAccount } from "../e2e/harness/accounts.ts";
import { longestTask } from "../e2e/harness/longestTask.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf, roomPath } from "../e2e/harness/room.ts";
import { LONG_CHAT, longChat, SHORT_CHAT, WRITER } from "./longChat.ts";
import { LIST, loadRows, openLongChat, ROW } from "./openLongChat.ts";
import { type Figure, mostlyDrawn } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";
import { untilPainted } from "./untilPainted.ts";

const RUNS = 5;
/** More than the kept rooms hold of a chat: the rest comes from its kept history. */
const MESSAGE_COUNT = 120;
const ROW_COUNT = 2000;
/** All that a message sets off is over by then: its receipt, and the saving of the history. */
const AFTERMATH_MS = 3000;
const BREATH_MS = 700;

/** Somebody goes back and forth between two encrypted chats, and writes in one. */
export async function openingChats(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser } = await setStage(bench);
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url));
  const { page } = ann;
  const bo = bench.started.adopt(await Peer.start(homeserver.url, "bo"), (peer) => peer.stop());
  const full = await makeRoomOf(homeserver.url, [ann, bo], { name: "Full" });
  const other = await makeRoomOf(homeserver.url, [ann, bo], { name: "Other" });
  const click = (roomId: string) => page.getByTestId(`room-${roomId}`).click();
  await bo.say(other, "Elsewhere");
  // The chat is open while it fills, so the wait for the last row below can end.
  await click(full);
  for (let count = 1; count <= MESSAGE_COUNT; count++) await bo.say(full, `Message ${count}, and a few words more`);
  const last = `Message ${MESSAGE_COUNT},`;
  await page.locator(ROW, { hasText: last }).waitFor();
  await page.waitForTimeout(AFTERMATH_MS);

  // The pause lets the work of the step before end, so that it isn't charged to this click.
  const open = async () => {
    await page.waitForTimeout(BREATH_MS);
    return await untilPainted(page, last, () => click(full));
  };
  // Going to the other chat first takes the full one off the screen, so that its last message has
  // to be painted anew. Only the way back is counted.
  const again = await repeat(async () => {
    await untilPainted(page, "Elsewhere", () => click(other));
    return await open();
  });
  // Loading the page anew drops what it held in memory. The click comes only after the chat list
  // has stopped being busy.
  const restored = await repeat(async () => {
    await page.goto("/chats");
    await page.locator('[data-testid="chat-list"][aria-busy="false"]').waitFor();
    return await open();
  });
  // The third measurement runs while this list is built, after the other two, and writes into the
  // full chat that the last restored run left open.
  return [
    { title: "Click to painted: a chat that was open before", app: again, unit: "ms", bound: 100 },
    { title: "Click to painted: a chat restored from the device", app: restored, unit: "ms", bound: 200 },
    {
      title: "Key press to the row of a sent message",
      app: await repeat((run) => send(page, run)),
      unit: "ms",
      bound: 50,
    },
  ];
}

/** Somebody has read far back in a long chat, and is at its end again. */
export async function longChatGoesOn(bench: Bench): Promise<Figure[]> {
  const stage = await setStage(bench, longChat);
  const { page, roomId } = await openLongChat(stage);
  const browser = page.context().browser();
  // Playwright gives null here for a persistent context.
  if (!browser) throw new Error("The page's browser can't be traced");
  await loadRows(page, ROW_COUNT);
  // The list's whole height is at least as far as its end can be. The wheel turns where the mouse
  // stands, so the steps before must leave it over the list.
  await page.mouse.wheel(0, await page.locator(LIST).evaluate((list) => list.scrollHeight));
  await page.waitForTimeout(AFTERMATH_MS);

  const blocked = await repeat((run) =>
    longestTask(browser, page, async () => {
      // The run is part of the transaction id, because the homeserver takes a repeated id for the
      // same request and would add no second message.
      const path = `/_matrix/client/v3${roomPath(roomId)}/send/m.room.message/new-${run}`;
      const body = { msgtype: "m.text", body: `News ${run}` };
      await callHomeserver(stage.homeserver, path, { method: "PUT", as: userIdOf(WRITER.username), body });
      // Waiting inside the traced time makes the late work after a message count as well.
      await page.waitForTimeout(AFTERMATH_MS);
    }),
  );
  // The runs go from 0 to 4, so "News 4" is the last. A page that never got the messages would
  // have looked idle, and this wait would fail.
  await page
    .locator(ROW)
    .last()
    .getByText(`News ${RUNS - 1}`)
    .waitFor();
  const sent = await repeat((run) => send(page, run));
  const click = (name: string) => page.getByTestId("chat-list").getByText(name).click();
  // This looks for "Sent 4" at the end of the long chat, so it has to come after the sending
  // above.
  const again = await repeat(async () => {
    await untilPainted(page, "Message 60", () => click(SHORT_CHAT));
    await page.waitForTimeout(BREATH_MS);
    return await untilPainted(page, `Sent ${RUNS - 1}`, () => click(LONG_CHAT));
  });
  return mostlyDrawn([
    { title: `${ROW_COUNT} rows: a new message blocks the page for`, app: blocked, unit: "ms", bound: 50 },
    { title: `${ROW_COUNT} rows: key press to the row of a sent message`, app: sent, unit: "ms", bound: 50 },
    { title: `${ROW_COUNT} rows: click to painted, open before`, app: again, unit: "ms", bound: 100 },
  ]);
}

/**
 * The text is in the field and the page has rested before the clock starts, so only the Enter key
 * and what follows it are timed.
 */
async function send(page: Page, run: number): Promise<number> {
  await page.getByTestId("input-message").fill(`Sent ${run}`);
  await page.waitForTimeout(BREATH_MS);
  return await untilPainted(page, `Sent ${run}`, () => page.keyboard.press("Enter"));
}

/**
 * One after another, never at once. The number of values so far is also the number of the run,
 * from 0 to 4, which keeps the message texts apart.
 */
async function repeat(measure: (run: number) => Promise<number>): Promise<number[]> {
  const values: number[] = [];
  while (values.length < RUNS) values.push(await measure(values.length));
  return values;
}

/*
 * Checks that a chat's history stays whole when messages or deletions happen while the app can't
 * hear of them, and that links reach far back into it. The first journey holds the sync at a gate,
 * the second takes away the stored sync and the server's history, and the third starts a new
 * device behind 150 newer messages. They compare the notes on the screen with the numbered texts
 * that the peer sent.
 */
import type { Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { row, test } from "../sending/chatOfTwo.ts";
import { fill, gate, rowOf, scroller } from "../timeline/timeline.ts";

const notes = (page: Page) => scroller(page).getByTestId("message-body").filter({ hasText: "Note" });
const numbered = (count: number) => Array.from({ length: count }, (_, index) => `Note ${index}`);

/** How many events the device keeps of the user's chats. */
function keptCount(page: Page): Promise<number> {
  return page.evaluate(async () => {
    // Looking the name up first matters, because opening a database that doesn't exist would
    // create an empty one.
    const kept = (await indexedDB.databases()).find(({ name }) => name?.startsWith("wyndlark-history:"));
    if (!kept?.name) return 0;
    const opening = indexedDB.open(kept.name);
    await new Promise((resolve) => opening.addEventListener("success", resolve));
    const counting = opening.result.transaction("events").objectStore("events").count();
    await new Promise((resolve) => counting.addEventListener("success", resolve));
    // An open connection would block a later upgrade or deletion of the database. The count stays
    // readable after closing, as its request is done.
    opening.result.close();
    return counting.result;
  });
}

test("100 messages missed while asleep leave no gap, and what was deleted meanwhile goes", async ({
  chat: { page, bo, roomId },
  fault,
}) => {
  const doomed = await bo.say(roomId, "Wrong chat");
  await expect(row(page, "Wrong chat")).toBeVisible();
  const sleep = gate();
  const asleep = gate();
  fault(({ path }) => {
    if (!path.includes("/sync")) return undefined;
    asleep.open();
    return sleep.opened;
  });
  // A sync that already waits at the server isn't held by the fault. This message answers it, and
  // the sync that follows is the one caught at the gate.
  await bo.say(roomId, "Good night");
  await asleep.opened;

  await bo.delete(roomId, doomed);
  await fill(bo, roomId, 100);
  sleep.open();
  // A list of texts fixes number and order too, so a gap, a double or the deleted message would
  // fail here.
  await expect(scroller(page).getByTestId("message-body")).toHaveText(["Ahoy", "Good night", ...numbered(100)], {
    timeout: 30_000,
  });
});

test("kept history comes back without the server, less what was deleted while the app was closed", async ({
  chat: { page, bo, roomId },
  fault,
}) => {
  const ids = await fill(bo, roomId, 50);
  await expect(notes(page)).toHaveCount(50, { timeout: 30_000 });
  // What is on the screen need not be on the disk yet, so leaving now could lose some of it.
  await expect.poll(() => keptCount(page)).toBeGreaterThan(50);
  const address = page.url();
  // Without the copy of the last sync, the app starts with the newest twenty events.
  await page.goto("/manifest.json");
  // The manifest has the app's origin, and so its databases, but runs none of its code, whose open
  // connections would keep the deletion from finishing.
  await page.evaluate(async () => {
    const deletion = indexedDB.deleteDatabase("matrix-js-sdk:wyndlark-rooms");
    await new Promise((resolve) => deletion.addEventListener("success", resolve));
  });

  await bo.delete(roomId, ids[5] ?? "");
  // With these requests dropped, older notes can only come from the device.
  fault(({ path }) => (/\/(messages|context)/.test(path) ? "drop" : undefined));
  await page.goto(address);
  // Index 5 was deleted, so Note 4 is followed by Note 6 and 49 notes remain.
  await expect(notes(page)).toHaveText(numbered(50).toSpliced(5, 1));
});

test("a link leads to an old message or reply, and says so when it is gone", async ({
  account,
  person,
  peer,
  room,
}) => {
  const bo = await peer("bo");
  const roomId = await room([bo, account], { encrypted: false });
  const [root = "", old = "", gone = ""] = await fill(bo, roomId, 3);
  const reply = await bo.sayInThread(roomId, root, "Deep in a thread");
  await bo.delete(roomId, gone);
  await fill(bo, roomId, 150);
  const { page } = await person(account);
  const chatPath = `/chats/${encodeURIComponent(roomId)}`;
  const follow = (eventId: string) => page.goto(`${chatPath}?event=${encodeURIComponent(eventId)}`);

  await follow(old);
  await expect(rowOf(page, old)).toBeInViewport();
  await expect(page.getByTestId("chat-opening-at-message")).toBeHidden();
  // The event leaves the address once it has been reached.
  await expect(page).toHaveURL(chatPath);
  await bo.delete(roomId, old);
  await expect(rowOf(page, old)).toBeHidden();

  await follow(reply);
  await expect(row(page.getByTestId("thread-scroll"), "Deep in a thread")).toBeInViewport();

  await follow(gone);
  await expect(page.getByRole("alert")).toContainText("This message could not be loaded");
  await expect(page.getByTestId("chat-opening-at-message")).toBeHidden();
});

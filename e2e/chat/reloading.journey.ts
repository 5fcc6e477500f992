/*
 * Reloads, closes and reopens the page at awkward moments, and checks that no key, message or
 * deletion is lost or done twice. Some journeys patch IndexedDB inside the page, others hold or
 * drop its requests; a patch of the page's objects ends with that page, so the next one works
 * normally on what was really stored. The peer acts as the witness of what reached the server.
 */
import type { Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { deleteRow, expectArrived, isSend, row, rows, test, write } from "../sending/chatOfTwo.ts";
import { fill, gate } from "../timeline/timeline.ts";

/** The rooms as the next page will find them. */
function keptRooms(page: Page): Promise<string> {
  return page.evaluate(async () => {
    const opening = indexedDB.open("matrix-js-sdk:wyndlark-rooms");
    await new Promise((resolve) => opening.addEventListener("success", resolve));
    const reading = opening.result.transaction("sync").objectStore("sync").getAll();
    await new Promise((resolve) => reading.addEventListener("success", resolve));
    opening.result.close();
    // As one string, so that a caller can search it for an event's id wherever that is nested.
    return JSON.stringify(reading.result);
  });
}

test("a key that arrives just as the page is reloaded is not lost", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await page.getByTestId(`room-${roomId}`).click();
  // The write of the key never ends, so the reload comes in the middle of it.
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    // A plain function and not an arrow, because this must be the store that put is called on.
    IDBObjectStore.prototype.put = function (...args) {
      // IndexedDB commits a transaction once no request is pending. Each count starts the next
      // when it succeeds, so that moment never comes.
      const keepBusy = () => this.count().addEventListener("success", keepBusy);
      if (this.name.startsWith("inbound_group_sessions")) {
        // An explicit commit would end the transaction in spite of the pending counts, so it is
        // replaced too.
        this.transaction.commit = keepBusy;
        keepBusy();
        // Tells the journey, which can't see into the database, that the write has begun.
        document.body.dataset.writingKey = "true";
      }
      return put.apply(this, args);
    };
  });
  await bo.say(roomId, "First words");
  await page.locator("body[data-writing-key]").waitFor();
  await page.reload();
  await expect(row(page, "First words")).toBeVisible();
});

test("a key that finds no room on the disk comes again, with a new page", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = function (...args) {
      if (this.name.startsWith("inbound_group_sessions")) throw new DOMException("Full", "QuotaExceededError");
      return put.apply(this, args);
    };
  });
  // The app reloads by itself, so the wait has to begin before the message that sets it off.
  const reloaded = page.waitForEvent("load");
  // Without this, the next message could use a key that the page has already stored, and nothing
  // would be written.
  await bo.client.getCrypto()?.forceDiscardSession(roomId);
  await bo.say(roomId, "With a new key");
  await reloaded;
  await expect(row(page, "With a new key")).toBeVisible();
});

test("a page that starts gets the present, not an answer that the server remembers", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  // It takes two rounds: if the server repeated its answer to the first, the second page would get
  // four but not five.
  for (const next of ["four", "five"]) {
    await page.goto("/manifest.json");
    const last = await bo.say(roomId, next);
    // Without the sync's answer the page saves nothing, and the next one asks from the same place.
    const answer = Promise.withResolvers<string>();
    // The answer is fetched and kept for the journey but never handed to the page.
    await page.route("**/v3/sync?*", async (route) => answer.resolve(await (await route.fetch()).text()));
    await page.goto("/chats");
    expect(await answer.promise).toContain(last);
    await page.goto("/manifest.json");
    // A sync may still be under way in the handler, and its errors no longer matter.
    await page.unrouteAll({ behavior: "ignoreErrors" });
  }
});

test("what was said a moment ago is there after a reload without a connection", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  await write(page, "Mine");
  const { id } = await bo.waitFor(roomId, "Mine");
  // The page saves its rooms some time after it shows them, and offline it has just what was
  // saved.
  await expect.poll(() => keptRooms(page), { timeout: 30_000 }).toContain(id);
  // Only calls to the Matrix API are dropped, so the app itself can still load.
  fault(({ path }) => (path.startsWith("/_matrix/") ? "drop" : undefined));
  await page.reload();
  await expect(rows(page)).toHaveText([/Ahoy/, /Mine/]);
});

test("a message that is deleted while it travels is taken back by the next page", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const line = gate();
  const travelling = page.waitForRequest(/\/send\//);
  const undo = fault((request) => (isSend(request) ? line.opened : undefined));
  await write(page, "Wrong chat");
  // Kept so that the journey can send the very same request later, when its page is gone.
  const request = await travelling;
  await deleteRow(page, "Wrong chat");
  await page.goto("/manifest.json");
  undo();
  // It arrives when the page is gone, and lies too far back for the next sync.
  await page.request.fetch(request, { headers: await request.allHeaders() });
  line.open();
  // Seeing the message arrive gives the check at the end its meaning: the text was there and was
  // then taken back.
  await bo.waitFor(roomId, "Wrong chat");
  await fill(bo, roomId, 15);

  await page.goto("/chats");
  await expect.poll(() => bo.texts(roomId)).not.toContain("Wrong chat");
});

test("a page closed during a send, and opened when the server may have forgotten it, doesn't send twice", async ({
  chat,
  fault,
  front,
}) => {
  const { page, bo, roomId } = chat;
  const context = page.context();
  await page.route("**/v3/sync?*", (route) => route.abort());
  const deaf = page.waitForEvent("requestfailed", (request) => request.url().includes("/sync?"));
  // The sync already waiting at the server escapes the new route. Typing makes the server answer
  // it, and the page's next sync is aborted, so from then on the page hears nothing.
  await bo.client.sendTyping(roomId, true, 1000);
  await deaf;
  // The message reaches the server, as the peer sees, but the page never learns of it. The second
  // message is still waiting behind it.
  const undo = fault((request) => (isSend(request) ? "lose" : undefined));
  await write(page, "one", "two");
  await bo.waitFor(roomId, "one");
  await page.close();
  undo();
  const notes = Array.from({ length: 15 }, (_, index) => `Note ${index}`);
  await fill(bo, roomId, notes.length);

  const since = Date.now();
  // The same context keeps the stored data, while the route that aborts the sync belonged to the
  // closed page.
  const later = await context.newPage();
  // Only the page's clock runs ten minutes ahead; since stays on the real clock, by which the
  // requests are compared below.
  await later.clock.setSystemTime(since + 10 * 60_000);
  await later.goto("/chats");
  await expectArrived({ ...chat, page: later }, ["one", ...notes, "two"]);
  // The single send is the second message. Sending the first again would make it two.
  expect(front.requests.filter((request) => isSend(request) && request.startedAt >= since)).toHaveLength(1);
  await later.getByTestId(`room-${roomId}`).click();
  await expect(later.getByTestId("message-body")).toHaveText(["Ahoy", "one", ...notes, "two"]);
});

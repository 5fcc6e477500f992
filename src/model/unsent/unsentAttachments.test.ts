/*
 * Checks what is left of an unsent file after a reload, against an in-memory IndexedDB and
 * localStorage. A reload is a fresh import of the store: its map of files starts empty, while the
 * database and the notes stay. Tests therefore write through one page and read through another,
 * because the first would answer from its own memory.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

const ME = "@me:server";

/** A module of its own for every page that is loaded. */
async function loadPage() {
  // Without this, every import would return the same module with its map still filled.
  vi.resetModules();
  return import("./unsentAttachments.ts");
}

const attachment = (txnId: string, timestamp: number, blob = new Blob(["bytes"], { type: "text/plain" })) => ({
  txnId,
  timestamp,
  blob,
  userId: ME,
  roomId: "!r:server",
  name: "note.txt",
  type: "text/plain",
});

beforeEach(async () => {
  localStorage.clear();
  (await loadPage()).clearUnsentAttachments();
});
afterEach(() => vi.restoreAllMocks());

test("files survive a reload, in the order in which they were sent", async () => {
  const before = await loadPage();
  expect(await before.keepUnsentAttachment(attachment("second", 2))).toBe(true);
  expect(await before.keepUnsentAttachment(attachment("first", 1))).toBe(true);
  // With timestamp 0 this file would head the list if files weren't filtered by user.
  await before.keepUnsentAttachment({ ...attachment("theirs", 0), userId: "@other:server" });

  const after = await loadPage();
  const files = await after.listUnsentAttachments(ME);
  expect(files.map(({ txnId }) => txnId)).toEqual(["first", "second"]);
  expect(await files[0]?.blob.text()).toBe("bytes");
  expect(files[0]?.blob.type).toBe("text/plain");

  await after.deleteUnsentAttachment(ME, "first");
  expect(await (await loadPage()).getUnsentAttachment("first")).toBeUndefined();
});

test("a file that is too large lives as long as the page, and is known to be lost after it", async () => {
  const page = await loadPage();
  const large = new Blob(["x"]);
  // One byte passes for a file just over the limit, so nothing of that size has to be allocated.
  // The store returns false before it reads any bytes, but after it has set the memory entry and
  // the note.
  vi.spyOn(large, "size", "get").mockReturnValue(page.UNSENT_ATTACHMENT_MAX_BYTES + 1);
  expect(await page.keepUnsentAttachment(attachment("large", 1, large))).toBe(false);
  expect(await page.getUnsentAttachment("large")).toBeDefined();
  expect(await (await loadPage()).listUnsentAttachments(ME)).toMatchObject([{ name: "note.txt", lost: true }]);
});

test("a database that answers only when it is asked again has lost nothing", async () => {
  await (await loadPage()).keepUnsentAttachment(attachment("photo", 1));
  const after = await loadPage();
  // Only the first call throws. The listing reads once more after a failure, and that read gets
  // the real database.
  vi.spyOn(indexedDB, "open").mockImplementationOnce(() => {
    throw new Error("Storage didn't answer");
  });
  const [photo] = await after.listUnsentAttachments(ME);
  expect(await photo?.blob.text()).toBe("bytes");
});

test("a deleted file doesn't come back when the page ends before its bytes are gone", async () => {
  const before = await loadPage();
  await before.keepUnsentAttachment(attachment("wrong photo", 1));
  // This request never fires an event, so the record stays in the database while its note, removed
  // before the first await, is gone. Awaiting the deletion would hang.
  vi.spyOn(indexedDB, "open").mockReturnValueOnce(new EventTarget() as IDBOpenDBRequest);
  void before.deleteUnsentAttachment(ME, "wrong photo");

  const after = await loadPage();
  expect(await after.listUnsentAttachments(ME)).toEqual([]);
  // Asked after the listing on purpose: that starts the deletion of a noted record without a note,
  // while this lookup doesn't check notes.
  expect(await after.getUnsentAttachment("wrong photo")).toBeUndefined();
});

test("a file that is cancelled while it is being kept doesn't come back", async () => {
  const page = await loadPage();
  const keeping = page.keepUnsentAttachment(attachment("cancelled", 1));
  // Runs while the bytes are being read. The store then finds its map entry gone and returns
  // before it writes.
  await page.deleteUnsentAttachment(ME, "cancelled");
  expect(await keeping).toBe(false);
  expect(await (await loadPage()).listUnsentAttachments(ME)).toEqual([]);
});

test("a database that never answers holds nothing up", async () => {
  const page = await loadPage();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(indexedDB, "open").mockReturnValue(new EventTarget() as IDBOpenDBRequest);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    const found = page.getUnsentAttachment("any");
    const kept = page.keepUnsentAttachment(attachment("waiting", 1));
    // Keeping a file reads its bytes before it turns to the database, so its timer starts late.
    // Advancing the clock before both timers exist would leave one call waiting.
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(2));
    await vi.advanceTimersByTimeAsync(5000);
    expect(await found).toBeUndefined();
    expect(await kept).toBe(false);
  } finally {
    vi.useRealTimers();
  }
});

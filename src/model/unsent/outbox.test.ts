/*
 * Runs the outbox and the drafts against local storage with a size limit that a test can set. The
 * wrapped setItem throws the browser's quota error above storageRoom, and lowering that number
 * shows what gives way, what waits and what stays in memory only. Limit and storage are reset
 * after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { getDraft, getReplyDraft, saveDraft, saveReplyDraft } from "./drafts.ts";
import { readOutbox, removeOutboxEntry, saveOutboxEntry } from "./outbox.ts";
import { clearDraftsAndOutbox, splitOldRecords } from "./unsentRecords.ts";

const ME = "@me:server";
const entry = (body: string) => ({ roomId: "!r:server", content: { body } });

/** How many characters local storage holds, keys included. */
let storageRoom = Infinity;

/**
 * Bound before the spy takes its place, or the mock would call itself without end.
 */
const write = localStorage.setItem.bind(localStorage);
vi.spyOn(localStorage, "setItem").mockImplementation((key, value) => {
  // The new value replaces the old one of the same key before counting, so an overwrite pays only
  // for the new length.
  const size = Object.entries({ ...localStorage, [key]: value })
    .flat()
    .join("").length;
  if (size > storageRoom) throw new DOMException("full", "QuotaExceededError");
  write(key, value);
});

afterEach(() => {
  storageRoom = Infinity;
  localStorage.clear();
});

test("the outbox comes back in the order in which it was written, each user's own", () => {
  // As plain strings, m1000 would come before m999, and 98765410 before 9876549. Saving in reverse
  // rules out the order of insertion.
  const written = ["m999.1234561", "m1000.9876549", "m1000.98765410", "m1001.1234561"];
  for (const txnId of written.toReversed()) saveOutboxEntry(ME, txnId, entry(txnId));
  // This key also begins with the prefix of ME; what follows it, 8448:m1.1234561, is left out for
  // its colon.
  saveOutboxEntry(`${ME}:8448`, "m1.1234561", entry("another server's"));
  localStorage.setItem(`wyndlark_outbox:${ME}:m5.1234561`, "{broken");
  expect([...readOutbox(ME).keys()]).toEqual(written);

  removeOutboxEntry(ME, "m999.1234561");
  expect(readOutbox(ME).size).toBe(3);
});

test("with a full storage, a text takes the place of copies that the server can give again", () => {
  for (const copy of ["threads.", "kept.chats.", "topics."])
    localStorage.setItem(`wyndlark.${copy}${ME}`, "x".repeat(80));
  localStorage.setItem("wyndlark.threads.@other:server", "kept");
  localStorage.setItem(`wyndlark.kept.passedCards.${ME}`, "[]");
  // What is stored already takes 395 characters, so the entry fits only once copies are gone.
  storageRoom = 400;
  saveOutboxEntry(ME, "m1.1234561", entry("y".repeat(100)));
  expect(readOutbox(ME).size).toBe(1);
  expect(Object.keys(localStorage).toSorted()).toEqual([
    `wyndlark.kept.passedCards.${ME}`,
    "wyndlark.threads.@other:server",
    `wyndlark_outbox:${ME}:m1.1234561`,
  ]);
});

test("records of earlier versions get keys of their own, and none is lost for want of room", () => {
  const old = { [ME]: { "m1.1234561": entry("a".repeat(100)), "m2.1234562": entry("b".repeat(100)) } };
  localStorage.setItem("wyndlark_outbox", JSON.stringify(old));
  // The old key takes 15 of the 230 spare characters, so one entry with its key, 181 in all, fits
  // beside the old record and a second doesn't. Once the moved entry has left the old record, the
  // next run has room for the other.
  storageRoom = JSON.stringify(old).length + 230;
  splitOldRecords();
  expect([...readOutbox(ME).keys()]).toEqual(["m1.1234561"]);
  expect(JSON.parse(localStorage.getItem("wyndlark_outbox") ?? "")).toEqual({
    [ME]: { "m2.1234562": old[ME]?.["m2.1234562"] },
  });

  splitOldRecords();
  expect(readOutbox(ME).size).toBe(2);
  expect(localStorage.getItem("wyndlark_outbox")).toBeNull();
});

test("a draft lives as long as it has text, a reply draft without its reactions", () => {
  const draft = { text: "@Ann hi", mentions: [{ userId: "@ann:server", displayName: "Ann", position: 0 }] };
  const threadDraft = "!r:server:thread:$root";
  saveDraft(ME, threadDraft, draft);
  expect(getDraft(ME, threadDraft)).toEqual(draft);
  saveDraft(ME, threadDraft, { text: "", mentions: [] });
  expect(getDraft(ME, threadDraft)).toBeUndefined();

  const replied = { eventId: "$a", roomId: "!r:server", sender: ME, type: "m.room.message", content: {}, timestamp: 1 };
  const reactions = [{ key: "👍", count: 1, senders: [ME], reacted: true }];
  saveReplyDraft(ME, "!r:server", { ...replied, reactions, readBy: [ME] });
  expect(getReplyDraft(ME, "!r:server")).toEqual({ ...replied, reactions: [], readBy: [] });

  saveDraft("@other:server", "!r:server", draft);
  localStorage.setItem("wyndlark_theme", "dark");
  clearDraftsAndOutbox();
  expect(Object.keys(localStorage)).toEqual(["wyndlark_theme"]);
});

test("a draft that the device has no room for lives as long as the page, and no longer than its text", () => {
  saveDraft(ME, "!r:server", { text: "Hello", mentions: [] });
  storageRoom = 0;
  saveDraft(ME, "!r:server", { text: "Hello you", mentions: [] });
  expect(getDraft(ME, "!r:server")?.text).toBe("Hello you");
  // Both places must be emptied, since a read falls back from the page's map to the storage.
  saveDraft(ME, "!r:server", { text: "", mentions: [] });
  expect(getDraft(ME, "!r:server")).toBeUndefined();
});

/*
 * Runs kept recordings against an IndexedDB in memory. The first test adds a growing recording
 * piece by piece, reads it back through a second instance and then throws it away. The second
 * checks that a recorder follows another tab's changes to its draft.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { withUnsentAttachmentStore } from "../../model/unsent/attachmentDatabase.ts";
import { keptRecording } from "./keptRecording.ts";
import { recorderOf } from "./voiceRecorders.ts";

const soFar = (sound: string) => ({
  blob: new Blob([sound], { type: "audio/webm" }),
  durationMs: sound.length * 1000,
  waveform: [sound.length],
});

const countPieces = () => withUnsentAttachmentStore("readonly", (store) => store.count());

test("another page finds what was said until then, and nothing of what was thrown away", async () => {
  const kept = keptRecording("@me:x", "!a");
  // Twelve prefixes, each a character longer than the last, up to "one two thre". Each add stores
  // only the new end.
  const sounds = Array.from({ length: 12 }, (_, length) => "one two three four".slice(0, length + 1));
  for (const sound of sounds) kept.add(soFar(sound), () => true);
  await vi.waitUntil(() => kept.length() === 12_000);

  const { blob, ...rest } = await keptRecording("@me:x", "!a").read();
  expect([await blob.text(), blob.type, rest]).toEqual([
    "one two thre",
    "audio/webm",
    { durationMs: 12_000, waveform: [12] },
  ]);

  // This turns false before the queued step first asks, so "five" is never written, and the
  // deletion runs after it.
  let wanted = true;
  kept.add(soFar("five"), () => wanted);
  wanted = false;
  kept.forget();
  await vi.waitUntil(async () => (await countPieces()) === 0);
  expect(kept.length()).toBeUndefined();
});

test("a recorder shows what another tab has recorded, and no longer what was sent there", async () => {
  const { store } = recorderOf("@me:x", "!b");
  const elsewhere = keptRecording("@me:x", "!b");
  // Browsers send no storage event to the page that made the change, so the test dispatches its
  // own.
  const news = { key: "wyndlark_recordings:@me:x:!b" };
  elsewhere.add(soFar("one two"), () => true);
  await vi.waitUntil(() => elsewhere.length() !== undefined);
  dispatchEvent(new StorageEvent("storage", news));
  expect(store.getState()).toMatchObject({ phase: "recorded", seconds: 7 });
  elsewhere.forget();
  dispatchEvent(new StorageEvent("storage", news));
  expect(store.getState().phase).toBe("idle");
});

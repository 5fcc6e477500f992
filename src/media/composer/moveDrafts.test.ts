/*
 * Fills the boxes of one chat with drafts, a file and a recording, moves them into another chat
 * and reads the result from the draft records, trays and recorders. The state is shared by the
 * whole test, so the second move at the end builds on what the first left behind.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { threadKey } from "../../model/messages/timelineEvent.ts";
import { getDraft, saveDraft } from "../../model/unsent/drafts.ts";
import { keptRecording } from "../voice/keptRecording.ts";
import { recorderOf } from "../voice/voiceRecorders.ts";
import { trayOf } from "./attach/trayStore.ts";
import { moveDrafts, roomsWithDrafts } from "./moveDrafts.ts";

const ME = "@me:x";
const [FROM, TO] = ["!from:x", "!to:x"];
const RECORDING = { blob: new Blob(["la"], { type: "audio/webm" }), durationMs: 2000, waveform: [1] };

test("what waits in a chat and its threads joins what waits in the other, once", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  useSessionStore.setState({ userId: ME });
  saveDraft(ME, TO, { text: "Hello", mentions: [] });
  saveDraft(ME, FROM, {
    text: "**ask** @Ann",
    markdown: true,
    mentions: [{ userId: "@ann:x", displayName: "Ann", position: 8 }],
  });
  // This ID begins with FROM's but belongs to another room, so a comparison by prefix would
  // wrongly move its draft.
  saveDraft(ME, `${FROM}:8448`, { text: "another server's", mentions: [] });
  saveDraft(ME, threadKey(FROM, "$root"), { text: "today", mentions: [] });
  await trayOf(ME, FROM).add([new File(["1"], "one.txt")]);
  await trayOf(ME, TO).add([new File(["0"], "zero.txt")]);
  await keptRecording(ME, FROM).add(RECORDING, () => true);

  // The second call waits for the first and then finds nothing left; side by side, both would add
  // the same file.
  await Promise.all([moveDrafts(FROM, TO), moveDrafts(FROM, TO)]);
  expect(roomsWithDrafts().has(FROM)).toBe(false);
  // The mention moves from 8 to 14, because "Hello" and the line break put six characters above
  // it.
  expect(getDraft(ME, TO)).toEqual({
    text: "Hello\n**ask** @Ann\ntoday",
    markdown: true,
    mentions: [{ userId: "@ann:x", displayName: "Ann", position: 14 }],
  });
  const names = trayOf(ME, TO)
    .store.getState()
    .files.map(({ file }) => file.name);
  expect(names).toEqual(["zero.txt", "one.txt"]);
  expect(recorderOf(ME, TO).store.getState()).toMatchObject({ phase: "recorded", seconds: 2 });
  expect(getDraft(ME, `${FROM}:8448`)?.text).toBe("another server's");

  // Each box has room for one recording.
  await keptRecording(ME, FROM).add(RECORDING, () => true);
  // TO still holds the first recording, so this one stays behind and FROM goes on being listed.
  await moveDrafts(FROM, TO);
  expect(roomsWithDrafts().has(FROM)).toBe(true);
});

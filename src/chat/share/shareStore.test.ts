/*
 * Checks how a share moves through the store and its copy in session storage. The actions write to
 * one store that every test shares, so each test starts from a reset, and the assertions read the
 * state again after each step. The last tests cover the joined text and the offer after a reload.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { clearPendingShare, PENDING_SHARE_KEY, replayPendingShare } from "./pendingShare.ts";
import { composeSharedText, useShareStore } from "./shareStore.ts";

const { receive, sent, read } = useShareStore.getState();
const state = () => useShareStore.getState();
const file = new File(["x"], "a.txt");
const result = { roomId: "!r:server", name: "Team" };

// `setState` merges, so the three values are reset while the actions taken out above keep working.
beforeEach(() => {
  useShareStore.setState({ shared: null, sentTo: null, unreadable: null });
  clearPendingShare();
});

// The text trims to nothing and there are no files, so the kept copy goes, yet the unreadable
// names are still reported.
test("an empty share ends there, and leaves the last result in view", () => {
  sent(result);
  sessionStorage.setItem(PENDING_SHARE_KEY, "{}");
  receive({ files: [], text: " \n", unreadable: ["b.txt"] });
  expect(state()).toMatchObject({ shared: null, sentTo: result, unreadable: ["b.txt"] });
  expect(sessionStorage.getItem(PENDING_SHARE_KEY)).toBeNull();
});

test("a share waits until it is sent", () => {
  sent(result);
  const content = { files: [file], text: "", unreadable: ["b.txt"] };
  receive(content);
  expect(state()).toMatchObject({ shared: content, sentTo: null, unreadable: ["b.txt"] });
  read();
  expect(state()).toMatchObject({ shared: content, unreadable: null });
  sent(result);
  expect(state()).toMatchObject({ shared: null, sentTo: result });
});

test.each([
  ["link", " look: ", "look:\nlink"],
  [" link ", "", "link"],
  ["", " ", ""],
])("%j with the note %j is sent as %j", (shared, note, expected) => {
  expect(composeSharedText(shared, note)).toBe(expected);
});

// `undefined` stands for no offer at all. In the last case the entry 7 is dropped and the valid
// file still goes through.
test.each([
  [null, undefined],
  ["{broken", undefined],
  ['{"files":[],"text":""}', undefined],
  ['{"files":[{"path":"/a","name":"a","type":""},7]}', { files: [{ path: "/a", name: "a", type: "" }] }],
])("after a reload %j is offered again as %j", async (kept, expected) => {
  if (kept !== null) sessionStorage.setItem(PENDING_SHARE_KEY, kept);
  const offer = vi.fn(async () => {});
  expect(await replayPendingShare(offer)).toBe(expected !== undefined);
  expect(offer.mock.calls).toEqual(expected ? [[expected]] : []);
});

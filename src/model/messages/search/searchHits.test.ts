/*
 * Checks how findings become search hits. Server findings pass through readSearchResults and
 * addHits, stored rows of an encrypted room through searchLoadedRows, while the phrase matcher and
 * the snippet are called directly. The events at the top are shared by the server cases, each of
 * which makes its own room.
 */
import { MatrixEvent, SearchResult } from "matrix-js-sdk";
import { EventContext } from "matrix-js-sdk/lib/models/event-context.js";
import { expect, test, vi } from "vitest";
import { BO, deletion, edit, ME, type RawEvent, relating, testRoom, text } from "../../rooms/testRoom.ts";
import { useTimelineStore } from "../timelineStore.ts";
import { readsLike } from "./readsLike.ts";
import { addHits, readSearchResults, searchLoadedRows } from "./searchHits.ts";
import { searchSnippet } from "./searchSnippet.ts";

const reply = text(2, "old", relating("m.thread", 1));
const own = edit(3, 2, "new");
/**
 * From another sender than the reply, so hitOf drops it.
 */
const forged = edit(4, 2, "forged", { sender: ME });
/**
 * Same ID as the reply. The redacted_because entry is what makes isRedacted true.
 */
const deleted = { ...reply, content: {}, unsigned: { redacted_because: { type: "m.room.redaction" } } } as RawEvent;

// After the name come what the search returned, what can still be fetched from the server, and the
// bodies expected.
test.each<[string, RawEvent[], RawEvent[], string[]]>([
  ["a reply and its edit", [own, reply], [], ["new"]],
  ["a reply and its edit, found later", [reply, own], [], ["new"]],
  ["a reply and somebody else's edit", [forged, reply], [], ["old"]],
  ["a reply and both", [forged, own, reply], [], ["new"]],
  ["an edit alone", [own], [reply], ["new"]],
  ["somebody else's edit alone", [forged], [reply], []],
  ["the edit of a deleted reply", [own], [deleted], []],
  ["an edit of nothing", [own], [], []],
])("the server finds %s", async (_name, found, onServer, bodies) => {
  const { roomId } = testRoom(onServer);
  const results = found.map(
    (raw) => new SearchResult(1, new EventContext(new MatrixEvent({ ...raw, room_id: roomId }))),
  );
  // The lengths must agree too, so an empty list demands no hit. The thread comes from the
  // message's own content, even when only its edit was found.
  expect(addHits([], await readSearchResults({ results }))).toMatchObject(
    bodies.map((body) => ({ eventId: "$2", sender: BO, body, threadId: "$1" })),
  );
});

test("in a chat that was left, the search finds neither what was deleted since nor the words before an edit", async () => {
  const { room, roomId, arrive } = testRoom();
  // Rooms without encryption are skipped by searchLoadedRows.
  vi.spyOn(room, "hasEncryptionStateEvent").mockReturnValue(true);
  const messages = [text(1, "Word one"), text(2, "Word two"), text(3, "Word three")];
  const rows = messages.map(({ event_id = "", type = "", content = {} }, at) => {
    return { eventId: event_id, roomId, sender: BO, type, content, timestamp: at };
  });
  // Stored with the first words, so the edit and the deletion must be learned from the room.
  useTimelineStore.getState().setTimeline(roomId, rows);
  await arrive(...messages, edit(4, 2, "Changed"), deletion(5, 3));
  const find = async (term: string) =>
    (await searchLoadedRows(room.client, term, roomId, new AbortController().signal)).map(({ body }) => body);
  expect(await find("word")).toEqual(["Word one"]);
  expect(await find("changed")).toEqual(["Changed"]);
});

test.each([
  ["The `release`\n[build](https://a.test)", "release build", true],
  ["请删除**旧的**文件", "删除旧的文件", true],
  ["**bold**", "**bold", true],
  ["The build of the release", "release build", false],
  ["a **b**", "!", false],
])("%j reads like %j: %s", (body, phrase, expected) => expect(readsLike(phrase)(body)).toBe(expected));

test("a snippet begins before its match also where marks stand within that", () => {
  expect(searchSnippet(`${"word ".repeat(3000)}the **release** build`, "release build")).toMatch(/^….*release build$/);
});

// In the second case the match is at 100 and the last space up to 70 is at 60. That lead of 40 is
// below 45, so the snippet starts at 61. The third has no space and starts at 70.
test.each([
  ["**near**  the\nNeedle", "near the Needle"],
  [`${"a".repeat(60)} ${"b".repeat(38)} needle`, `…${"b".repeat(38)} needle`],
  [`${"a".repeat(100)}needle`, `…${"a".repeat(30)}needle`],
  [`${"word ".repeat(3000)}needle`, `…${"word ".repeat(6)}needle`],
])("a snippet begins shortly before its match (%#)", (body, snippet) => {
  expect(searchSnippet(body, "needle")).toBe(snippet);
});

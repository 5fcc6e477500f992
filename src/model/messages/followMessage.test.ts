import { onlineManager } from "@tanstack/react-query";
import { RoomEvent } from "matrix-js-sdk";
import { afterEach, expect, test, vi } from "vitest";
import { deletion, edit, ME, type RawEvent, testRoom, text } from "../rooms/testRoom.ts";
import { contentWithRelation } from "./content/eventContent.ts";
import { fetchMessage, followMessage, keepMessagesCurrent } from "./followMessage.ts";

let stop: (() => void) | undefined;
afterEach(() => stop?.());

const original = text(1, "first");
const withEdit = (replacement: RawEvent) => ({
  ...original,
  unsigned: { "m.relations": { "m.replace": replacement } },
});

/** Follows the first message of a room. `says` waits for what it shows last. */
function follow(history: RawEvent[], atHand: RawEvent[] = []) {
  const server = testRoom(history);
  server.room.client.reEmitter.reEmit(server.room, [RoomEvent.Timeline, RoomEvent.TimelineReset]);
  keepMessagesCurrent(server.room.client);
  server.arrive(...atHand);
  const shown: string[] = [];
  stop = followMessage(server.roomId, "$1", ({ state, event }) =>
    shown.push(state === "readable" ? (contentWithRelation(event).body ?? "") : state),
  );
  return { ...server, shown, says: (words: string) => vi.waitFor(() => expect(shown.at(-1)).toBe(words)) };
}

test.each([
  ["in the room", [original]],
  ["that only the server has", []],
])("a message %s follows its edits, their deletion and its own", async (_, atHand) => {
  const history = [original];
  const { arrive, says, shown } = follow(history, atHand);
  await says("first");
  arrive(edit(3, 1, "second"));
  await says("second");
  arrive(edit(4, 1, "forged", { sender: ME }), edit(2, 1, "older"), edit(5, 1, "third"));
  await says("third");
  expect(shown).not.toContain("forged");
  expect(shown).not.toContain("older");

  history[0] = withEdit(edit(3, 1, "second"));
  arrive(deletion(6, 5));
  await says("second");
  arrive(deletion(7, 1));
  await says("deleted");
});

test("an edit that comes along counts, a deleted one doesn't", async () => {
  await follow([withEdit(edit(2, 1, "edited"))]).says("edited");
  stop?.();
  await follow([withEdit({ ...edit(2, 1, ""), content: {} })]).says("first");
});

test("what was missed in a long absence is asked for after it", async () => {
  const history = [original];
  const { room, says } = follow(history, [original]);
  await says("first");
  history[0] = withEdit(edit(2, 1, "edited"));
  room.resetLiveTimeline("back", "forward");
  await says("edited");
});

test("without a line it is missing, and comes when the line is back", async () => {
  const { room, roomId } = testRoom([original]);
  const request = vi.spyOn(room.client, "fetchRoomEvent").mockRejectedValue(new TypeError("No line"));
  onlineManager.setOnline(false);
  const states: string[] = [];
  stop = followMessage(roomId, "$1", ({ state }) => states.push(state));
  await vi.waitFor(() => expect(states).toContain("missing"));
  await expect(fetchMessage(roomId, "$1")).rejects.toThrow("No line");
  request.mockRestore();
  onlineManager.setOnline(true);
  await vi.waitFor(() => expect(states.at(-1)).toBe("readable"), 2000);
});

/*
 * Checks how the beginning of an event ID is resolved to one message of a room.
 */
import { expect, test } from "vitest";
import { deletion, testRoom, text } from "../../model/rooms/testRoom.ts";
import { resolveCitedMessage } from "./resolveCitedMessage.ts";

test("a short reference leads to one message, also a deleted one of which only the deletion is at hand", async () => {
  const { room, roomId, arrive } = testRoom();
  const find = (id: string) => resolveCitedMessage(room.client, roomId, { id, full: false })?.eventId;
  await arrive(text(31), text(32), deletion(40, 25));
  // "$2" fits only the deleted 25, known through its deletion; "$3" fits both 31 and 32, and "$9"
  // fits nothing, so neither resolves.
  expect(["$31", "$2", "$3", "$9"].map(find)).toEqual(["$31", "$25", undefined, undefined]);
});

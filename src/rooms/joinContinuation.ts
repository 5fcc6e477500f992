import type { MatrixClient, Room } from "matrix-js-sdk";
import { askReplacementOf, continuationOf, replacementOf } from "../model/rooms/deadEnd.ts";
import { isJoined } from "../model/rooms/findDirectChats.ts";
import { acceptInvite } from "./direct/acceptInvite.ts";

/** Whoever made the last one may go on making more. Another press leads on from there. */
const MOST_ROOMS = 10;

/**
 * Gives the room that a replaced chat goes on in, and joins it if need be. That one may be replaced as well, which only its
 * members can see: each on the way is joined, as far as the user may. Where the way ends, that chat says why.
 */
export async function joinContinuation(client: MatrixClient, room: Room): Promise<string> {
  const furthest = continuationOf(room) ?? room;
  const passed = new Set([room.roomId, furthest.roomId]);
  let roomId = furthest.roomId;
  let next = replacementOf(furthest);
  try {
    while (next && !passed.has(next.roomId) && passed.size <= MOST_ROOMS) {
      passed.add(next.roomId);
      const known = client.getRoom(next.roomId);
      const isThere = known && isJoined(known);
      const server = next.by.slice(next.by.indexOf(":") + 1);
      roomId = isThere ? known.roomId : await acceptInvite(client, next.roomId, server);
      next = isThere ? replacementOf(known) : await askReplacementOf(client, roomId);
    }
  } catch (error) {
    if (roomId === room.roomId) throw error;
    console.warn("[joinContinuation] Couldn't follow a chat to its end:", error);
  }
  return roomId;
}

import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { redactionTargetId, toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { isFromBlocked } from "../../../model/people/ignoredUsers.ts";
import { touchRoom, touchRoomAt } from "../../../model/rooms/touchedRooms.ts";
import { fetchNewestMessages } from "./fetchNewestMessages.ts";
import { pickPreviewEvent } from "./pickPreviewEvent.ts";
import { newestEventId } from "./previewBackfill.ts";

/*
 * A live timeline can reach the start of its room and still lack the messages: after a gap in the sync, they lie in
 * another timeline or in none. Then the server is asked for the newest ones.
 */

const fetchedLastMessages = new Map<string, MatrixEvent>();
const lastMessagesFetchedFor = new Map<string, string>();

export function fetchedLastMessage(room: Room): MatrixEvent | undefined {
  const fetched = fetchedLastMessages.get(room.roomId);
  if (!fetched || isFromBlocked(room.client, fetched)) return undefined;
  // It is in no timeline, so the client doesn't strike it out.
  const deletesIt = (event: MatrixEvent) => redactionTargetId(event) === fetched.getId();
  return room.getLiveTimeline().getEvents().some(deletesIt) ? undefined : fetched;
}

export async function fetchPreviewFromServer(client: MatrixClient, room: Room): Promise<void> {
  const { roomId } = room;
  if (room.getUnfilteredTimelineSet().getTimelines().length < 2) return;
  if (lastMessagesFetchedFor.get(roomId) === newestEventId(room)) return;
  lastMessagesFetchedFor.set(roomId, newestEventId(room));
  try {
    const messages = (await fetchNewestMessages(client, roomId)).toReversed();
    const event = pickPreviewEvent(await Promise.all(messages.map((raw) => toClearEvent(client, roomId, raw))), client);
    if (!event) return;
    fetchedLastMessages.set(roomId, event);
    touchRoom(roomId);
  } catch {
    lastMessagesFetchedFor.delete(roomId);
    touchRoomAt(roomId, Date.now());
  }
}

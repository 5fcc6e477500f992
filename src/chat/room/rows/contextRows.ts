import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { fetchRoomEventCached, toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import type { OpenChat } from "../openChat.ts";
import { messageRow, roleOf } from "./eventRows.ts";

/** Lets a message from outside the loaded history stand in the chat, from the next rebuild on. Answers whether it does. */
export function addContextRow({ contextRows, roomId }: OpenChat, event: MatrixEvent): boolean {
  const isReadable = event.getType() === EventType.RoomMessage && !event.isDecryptionFailure();
  if (!isReadable || event.isRedacted() || roleOf(event).kind !== "message") return false;
  const row = messageRow(event, roomId);
  contextRows.set(row.eventId, row);
  return true;
}

/** Somebody has edited a message that is older than what is loaded: it shows, at its own time. */
export async function fetchEditTarget(chat: OpenChat, eventId: string): Promise<void> {
  const { client, room, roomId, lookedUp } = chat;
  if (lookedUp.editTargets.has(eventId) || room.findEventById(eventId)) return;
  lookedUp.editTargets.add(eventId);
  try {
    const target = await toClearEvent(client, roomId, await fetchRoomEventCached(client, roomId, eventId));
    if (addContextRow(chat, target)) chat.rebuildSoon();
  } catch {
    // The message still comes with its edit when the user scrolls back to it.
  }
}

import { EventType, type MatrixClient, type MatrixEvent, ReceiptType, type Room } from "matrix-js-sdk";
import { changeRoomAccountData } from "../../app/client/changeRoomAccountData.ts";

/** Sent in this run of the page; the server's echo of it may still be on its way. */
const lastReceiptEventByRoom = new Map<string, string>();

/** Tells the server that a chat is read up to an event, or to its end. A receipt never moves back. */
export async function sendRoomReadReceipt(
  client: MatrixClient,
  roomId: string,
  isPrivate: boolean,
  targetEventId?: string,
): Promise<void> {
  const room = client.getRoom(roomId);
  if (!room) return;
  await clearMarkedUnread(client, room);
  const event = eventToMark(room, targetEventId);
  const eventId = event?.getId();
  if (!event || !eventId) return;
  await client.sendReadReceipt(event, isPrivate ? ReceiptType.ReadPrivate : ReceiptType.Read);
  lastReceiptEventByRoom.set(roomId, eventId);
}

export async function clearMarkedUnread(client: MatrixClient, room: Room): Promise<void> {
  if (room.getAccountData(EventType.MarkedUnread)?.getContent().unread !== true) return;
  // The room holds it at once: until the echo, the row would be marked again.
  await changeRoomAccountData(client, room, EventType.MarkedUnread, () => ({ unread: false }));
}

function eventToMark(room: Room, targetEventId: string | undefined): MatrixEvent | undefined {
  const events = room.getLiveTimeline().getEvents();
  const placeOf = (eventId: string | null | undefined) =>
    eventId ? events.findLastIndex((event) => event.getId() === eventId) : -1;
  const target = targetEventId ? placeOf(targetEventId) : events.length - 1;
  const read = Math.max(
    placeOf(room.getEventReadUpTo(room.myUserId, true)),
    placeOf(lastReceiptEventByRoom.get(room.roomId)),
  );
  return events.slice(read + 1, target + 1).findLast((event) => event.status === null);
}

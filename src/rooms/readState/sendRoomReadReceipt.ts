import {
  EventType,
  MAIN_ROOM_TIMELINE,
  type MatrixClient,
  type MatrixEvent,
  ReceiptType,
  type Room,
} from "matrix-js-sdk";
import { changeRoomAccountData } from "../../app/client/changeRoomAccountData.ts";
import { hasUnknownThreads } from "../list/building/missingUnread.ts";
import { isFromBlocked } from "../../model/people/ignoredUsers.ts";
import { countThreadUnread } from "../../model/threads/unread/countThreadUnread.ts";
import type { ReceiptContent } from "./pendingReads.ts";

/** Sent in this run of the page; the server's echo of it may still be on its way. */
const lastReceiptEventByRoom = new Map<string, string>();

/** Tells the server, and nobody else, that a chat and its threads are read up to an event. */
export async function sendRoomReadReceipt(client: MatrixClient, room: Room, targetEventId: string): Promise<void> {
  await clearMarkedUnread(client, room);
  const event = eventToMark(room, targetEventId, false);
  if (event) await sendReceipt(client, event, ReceiptType.ReadPrivate, {});
}

/** What to send when the user has read a chat up to an event, or to its end. A receipt never moves back. */
export function findDueReceipt(room: Room, targetEventId?: string): [MatrixEvent, ReceiptContent] | undefined {
  // Who reads a chat has not read its threads. A receipt for all would have the server forget their replies, and a device
  // that comes back later would never learn of them.
  const isForMain = countThreadUnread(room.client, room).size > 0 || hasUnknownThreads(room);
  const event = eventToMark(room, targetEventId, isForMain);
  return event && [event, isForMain ? { thread_id: MAIN_ROOM_TIMELINE } : {}];
}

export async function sendReceipt(
  client: MatrixClient,
  event: MatrixEvent,
  type: ReceiptType,
  content: ReceiptContent,
): Promise<void> {
  const [roomId, eventId] = [event.getRoomId() ?? "", event.getId() ?? ""];
  if (lastReceiptEventByRoom.get(roomId) === eventId) return;
  await client.sendReceipt(event, type, content);
  lastReceiptEventByRoom.set(roomId, eventId);
}

export async function clearMarkedUnread(client: MatrixClient, room: Room): Promise<void> {
  if (room.getAccountData(EventType.MarkedUnread)?.getContent().unread !== true) return;
  // The room holds it at once: until the echo, the row would be marked again.
  await changeRoomAccountData(client, room, EventType.MarkedUnread, () => ({ unread: false }));
}

/** What a blocked person wrote doesn't exist for the server, where this user asks. */
export function takesReceipt(room: Room, event: MatrixEvent): boolean {
  return event.status === null && !isFromBlocked(room.client, event);
}

function eventToMark(room: Room, targetEventId: string | undefined, isForMain: boolean): MatrixEvent | undefined {
  const events = room.getLiveTimeline().getEvents();
  const placeOf = (eventId: string | null | undefined) =>
    eventId ? events.findLastIndex((event) => event.getId() === eventId) : -1;
  const target = targetEventId ? placeOf(targetEventId) : events.length - 1;
  const read = Math.max(
    placeOf(room.getEventReadUpTo(room.myUserId, true)),
    placeOf(lastReceiptEventByRoom.get(room.roomId)),
  );
  const isMeant = (event: MatrixEvent) => takesReceipt(room, event) && !(isForMain && mayBeInThread(event));
  return events.slice(read + 1, target + 1).findLast(isMeant);
}

/** What relates to a reply stands in the thread as well, and what was deleted no longer tells. */
const mayBeInThread = (event: MatrixEvent): boolean => event.isRelation() || event.isRedacted();

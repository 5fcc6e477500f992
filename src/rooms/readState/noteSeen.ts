import { type MatrixClient, MatrixEvent, ReceiptType, type Room } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { THREAD_READ_PREFIX, threadReadUpTo } from "../../model/threads/unread/threadReadMarks.ts";
import { newestReply, sendThreadReceipt, writeThreadMark } from "./moveThreadMarks.ts";
import {
  loadPendingReads,
  noteAsSent,
  type PendingRead,
  savePendingRead,
  splitPlace,
  threadPlace,
} from "./pendingReads.ts";
import { clearMarkedUnread, findDueReceipt, sendReceipt } from "./sendRoomReadReceipt.ts";
import { tellUntilHeard } from "./tellUntilHeard.ts";

/*
 * What the user has read with their own eyes, unlike what they mark as read in the chat list, the others may know: it
 * moves the ticks on in the writers' apps.
 */

/** A chat, up to an event or to its end. Until the server has heard, this device goes by what is noted here. */
export function noteChatSeen(room: Room, targetEventId?: string): void {
  const { roomId, myUserId: me } = room;
  void tellUntilHeard(`mark ${roomId}`, (client) => clearMarkedUnread(client, client.getRoom(roomId) ?? room));
  const due = findDueReceipt(room, targetEventId);
  if (!due) return;
  const [event, seen] = due;
  const read = { target: event.getId(), readUpTo: event.getTs(), seen };
  const known = loadPendingReads(me)[roomId];
  // Who reads something again further up has still read what comes after it.
  if (known?.seen && !known.sent && known.readUpTo > read.readUpTo) return;
  // A mark from the chat list is still to reach the threads, too.
  if (!known || known.seen || known.sent) savePendingRead(me, roomId, read);
  tellOfChat(room, read);
}

export function tellOfChat({ roomId, myUserId: me }: Room, read: Omit<PendingRead, "start">): void {
  const { target = "", readUpTo, seen = {} } = read;
  void tellUntilHeard(`chat ${roomId}`, async (client) => {
    // After an absence the client may hold only what has come since.
    const event =
      client.getRoom(roomId)?.findEventById(target) ??
      new MatrixEvent({ event_id: target, room_id: roomId, origin_server_ts: readUpTo });
    await sendReceipt(client, event, ReceiptType.Read, seen);
    if (loadPendingReads(me)[roomId]?.seen) noteAsSent(me, roomId, read);
  });
}

/** A thread, up to the time of a reply. Its mark holds on this device at once. */
export function noteThreadSeen(roomId: string, rootId: string, readUpTo: number): void {
  const room = getClient()?.getRoom(roomId);
  if (!room || threadReadUpTo(room, rootId) >= readUpTo) return;
  const read = { target: newestReply(room, rootId, readUpTo)?.getId(), readUpTo, seen: { thread_id: rootId } };
  savePendingRead(room.myUserId, threadPlace(roomId, rootId), read);
  tellOfThread(room, rootId, read);
}

/** The rooms that a start or a sync brings lack the marks of threads that the server hasn't heard of yet. */
export function resumeThreadsSeen(client: MatrixClient): void {
  for (const [place, read] of Object.entries(loadPendingReads(client.getSafeUserId()))) {
    const { roomId, rootId } = splitPlace(place);
    const room = client.getRoom(roomId);
    if (room && rootId) tellOfThread(room, rootId, read);
  }
}

function tellOfThread(room: Room, rootId: string, { target, readUpTo }: Omit<PendingRead, "start">): void {
  const { roomId, myUserId: me } = room;
  if (threadReadUpTo(room, rootId) < readUpTo) {
    const mark = { type: `${THREAD_READ_PREFIX}${rootId}`, content: { ts: readUpTo }, room_id: roomId };
    room.addAccountData([new MatrixEvent(mark)]);
  }
  void tellUntilHeard(`thread ${rootId}`, async (client) => {
    await writeThreadMark(client, client.getRoom(roomId) ?? room, rootId, readUpTo);
    if (target) await sendThreadReceipt(client, roomId, rootId, target, ReceiptType.Read);
    const place = threadPlace(roomId, rootId);
    if (loadPendingReads(me)[place]?.readUpTo === readUpTo) savePendingRead(me, place, null);
  });
}

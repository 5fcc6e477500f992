import type { MatrixClient, Room } from "matrix-js-sdk";
import { threadRootOf } from "../../model/threads/threadReplies.ts";
import { markRoomThreadsRead, newestAndActiveThreads } from "./markRoomThreadsRead.ts";
import { loadPendingReads, type PendingRead, restoreNativePendingReads, savePendingRead } from "./pendingReads.ts";
import { clearMarkedUnread, sendRoomReadReceipt, takesReceipt } from "./sendRoomReadReceipt.ts";

/** Marks a chat and its threads as read on all of the user's devices. The others in it don't learn of it. */
export async function markRoomRead(client: MatrixClient, room: Room): Promise<void> {
  const { roomId, myUserId: me } = room;
  const events = room
    .getLiveTimeline()
    .getEvents()
    .filter((event) => takesReceipt(room, event));
  const { newest, active } = newestAndActiveThreads(room, events, me);
  const target = (events.findLast((event) => !threadRootOf(event)) ?? events.at(-1))?.getId();
  const read = { target, readUpTo: newest };
  savePendingRead(me, roomId, read);

  const threads = markRoomThreadsRead(client, room, newest, active);
  const main = target ? sendRoomReadReceipt(client, roomId, true, target) : clearMarkedUnread(client, room);
  await main.finally(() => threads);
  if (await threads) noteAsSent(room, read);
}

/** Sends what an earlier run of the page has marked as read and not got through. */
export async function resendPendingReads(client: MatrixClient): Promise<void> {
  const me = client.getSafeUserId();
  await restoreNativePendingReads(me);
  for (const [roomId, read] of Object.entries(loadPendingReads(me))) {
    const room = client.getRoom(roomId);
    if (!room) savePendingRead(me, roomId, null);
    if (!room || read.sent) continue;
    try {
      if (read.target) await sendRoomReadReceipt(client, roomId, true, read.target);
      if (await markRoomThreadsRead(client, room, read.readUpTo)) noteAsSent(room, read);
    } catch (error) {
      // The record stays, for the next start.
      console.warn("[Mark as read] Couldn't send again:", error);
    }
  }
}

/** Unless the user has marked the chat anew meanwhile, as read or as unread. */
function noteAsSent({ roomId, myUserId: me }: Room, read: Omit<PendingRead, "start">): void {
  if (loadPendingReads(me)[roomId]?.readUpTo === read.readUpTo) savePendingRead(me, roomId, { ...read, sent: true });
}

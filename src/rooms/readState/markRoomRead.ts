import type { MatrixClient, Room } from "matrix-js-sdk";
import { threadRootOf } from "../../model/threads/threadReplies.ts";
import { markRoomThreadsRead, newestAndActiveThreads } from "./markRoomThreadsRead.ts";
import { resumeThreadsSeen, tellOfChat } from "./noteSeen.ts";
import {
  loadPendingReads,
  noteAsSent,
  restoreNativePendingReads,
  savePendingRead,
  splitPlace,
} from "./pendingReads.ts";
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
  const main = target ? sendRoomReadReceipt(client, room, target) : clearMarkedUnread(client, room);
  await main.finally(() => threads);
  if (await threads) noteAsSent(me, roomId, read);
}

/** Sends what was read, or marked so, and hasn't got through: in an earlier run of the page, or without a line. */
export async function resendPendingReads(client: MatrixClient): Promise<void> {
  const me = client.getSafeUserId();
  await restoreNativePendingReads(me);
  resumeThreadsSeen(client);
  for (const [place, read] of Object.entries(loadPendingReads(me))) {
    const { roomId, rootId } = splitPlace(place);
    const room = client.getRoom(roomId);
    if (!room) savePendingRead(me, place, null);
    if (!room || read.sent || rootId) continue;
    if (read.seen) {
      tellOfChat(room, read);
      continue;
    }
    try {
      if (read.target) await sendRoomReadReceipt(client, room, read.target);
      if (await markRoomThreadsRead(client, room, read.readUpTo)) noteAsSent(me, roomId, read);
    } catch (error) {
      // The record stays, for the next start.
      console.warn("[Mark as read] Couldn't send again:", error);
    }
  }
}

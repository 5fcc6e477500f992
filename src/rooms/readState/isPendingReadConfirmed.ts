import type { Room } from "matrix-js-sdk";
import { ownReceipt } from "../../model/rooms/readPoint.ts";
import { getThreadsRead } from "../../model/threads/unread/threadReadMarks.ts";
import type { PendingRead } from "./pendingReads.ts";

/** Whether the server's state shows the chat, with its threads if they were marked too, as read as far as the record says. */
export function isPendingReadConfirmed(room: Room, userId: string, { target, readUpTo, seen }: PendingRead): boolean {
  const { since = -Infinity } = getThreadsRead(room);
  if (!seen && since < readUpTo) return false;
  if (!target) return true;
  const receipt = ownReceipt(room, userId);
  if (!receipt || receipt.eventId === target) return receipt !== undefined;
  // Of what another device has read since, this one may not hold the event: the receipt's own time says enough then.
  return receipt.time >= (room.findEventById(target)?.getTs() ?? readUpTo);
}

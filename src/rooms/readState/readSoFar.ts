import type { Room } from "matrix-js-sdk";
import { ownReceipt } from "../../model/rooms/readPoint.ts";
import { loadPendingReads } from "./pendingReads.ts";

/** The event that the user has read a chat up to, and its time, also where the server hasn't heard of it yet. */
export function readSoFar(room: Room): ReturnType<typeof ownReceipt> {
  const receipt = ownReceipt(room, room.myUserId);
  const pending = loadPendingReads(room.myUserId)[room.roomId];
  return pending?.target && pending.readUpTo > (receipt?.time ?? 0)
    ? { eventId: pending.target, time: pending.readUpTo }
    : receipt;
}

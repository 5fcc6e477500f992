import { ReceiptType, type Room } from "matrix-js-sdk";

interface OwnReceipt {
  eventId: string;
  /** Of the event where the room holds it, else of the receipt itself. */
  time: number;
}

/** The user's receipt as the server knows it, public or private. What the client only assumes doesn't count. */
export function ownReceipt(room: Room, userId: string): OwnReceipt | undefined {
  const eventId = room.getEventReadUpTo(userId, true);
  const event = eventId && room.findEventById(eventId);
  if (event) return { eventId, time: event.getTs() };
  return [ReceiptType.Read, ReceiptType.ReadPrivate]
    .flatMap((type) => room.getReadReceiptForUserId(userId, true, type) ?? [])
    .map((receipt) => ({ eventId: receipt.eventId, time: receipt.data.ts || 0 }))
    .toSorted((one, other) => other.time - one.time)[0];
}

export function receiptTime(room: Room, userId: string): number {
  return ownReceipt(room, userId)?.time ?? 0;
}

/** Up to when the user has read: who writes has read what came before. Where nothing is known, nothing is after it. */
export function getLastReadTs(room: Room, userId: string): number {
  const events = room.getLiveTimeline().getEvents();
  const wroteAt = events.findLast((event) => event.getSender() === userId)?.getTs();
  const receipt = ownReceipt(room, userId);
  return receipt ? Math.max(receipt.time, wroteAt ?? 0) : (wroteAt ?? Number.POSITIVE_INFINITY);
}

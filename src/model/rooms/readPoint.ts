import { EventType, type MatrixEvent, ReceiptType, type Room } from "matrix-js-sdk";
import { mediaKindOf } from "../files/mediaKind.ts";
import { isBookkeepingContent } from "../messages/content/bookkeeping.ts";
import { FORWARDED_CONTENT_KEY } from "../messages/content/eventContent.ts";
import { readContent } from "../messages/content/readContent.ts";
import type { TimelineEvent } from "../messages/timelineEvent.ts";
import { threadRootOf } from "../threads/threadReplies.ts";
import { BATCH_CONTENT_KEY } from "../unsent/batch.ts";

/*
 * How far the user has read a chat: up to their receipt, or to what they have written since. Nothing else that is done in
 * their name says that they have looked: no new name, no reaction, no answer to a card, no forwarded copy, and no file, nor
 * the text that waits for it: while it was going up, they may have gone elsewhere. Threads have marks of their own.
 */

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

interface ReadPlace {
  /** The last event in the live timeline that the user has surely read, or -1. */
  index: number;
  /** "elsewhere": at an event that isn't there. More may have been read, or nothing of what is there. */
  receipt: "here" | "elsewhere" | "none";
}

export function readPlace(room: Room): ReadPlace {
  const timeline = room.getLiveTimeline();
  const readId = ownReceipt(room, room.myUserId)?.eventId;
  const isReadUpTo = (event: MatrixEvent) => event.getId() === readId || showsReading(event, room.myUserId);
  const isHere = readId !== undefined && room.getUnfilteredTimelineSet().eventIdToTimeline(readId) === timeline;
  return {
    index: timeline.getEvents().findLastIndex(isReadUpTo),
    receipt: isHere ? "here" : readId ? "elsewhere" : "none",
  };
}

/** Whether the user has read as far as an event of the live timeline. */
export function hasRead(room: Room, event: MatrixEvent): boolean {
  const place = room.getLiveTimeline().getEvents().lastIndexOf(event);
  return place >= 0 && place <= readPlace(room).index;
}

/** Up to when the user has read. Where neither a receipt nor a word of theirs is known, that is nothing. */
export function getLastReadTs(room: Room, userId: string): number {
  const events = room.getLiveTimeline().getEvents();
  const wroteAt = events.findLast((event) => showsReading(event, userId))?.getTs() ?? 0;
  return Math.max(ownReceipt(room, userId)?.time ?? 0, wroteAt);
}

/** Who writes has read what came before, and who joins needn't read it. */
function showsReading(event: MatrixEvent, userId: string): boolean {
  if (event.getSender() !== userId || event.isRedacted()) return false;
  if (event.getStateKey() === userId) return event.getContent().membership !== event.getPrevContent().membership;
  if (event.isRelation("m.replace") || threadRootOf(event)) return false;
  return isWriting(event.getType(), readContent(event.getOriginalContent()));
}

/** The same for a row of a chat. */
export function isOwnWriting({ sender, type, content }: TimelineEvent, userId: string | null): boolean {
  return sender === userId && isWriting(type, content);
}

/** Who forwards something into a chat hasn't looked at it. */
function isWriting(type: string, content: Readonly<Record<string, unknown>>): boolean {
  if (type !== EventType.RoomMessage || isBookkeepingContent(content) || FORWARDED_CONTENT_KEY in content) return false;
  return !mediaKindOf(content) && !(BATCH_CONTENT_KEY in content);
}

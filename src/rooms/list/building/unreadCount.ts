import { type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import { serverCounts } from "../../../app/client/roomStore/serverCounts.ts";
import { countsAsUnread } from "../../../model/alerts/countsAsUnread.ts";
import { findUnreadMentions } from "../../../model/messages/mentions/findUnreadMentions.ts";
import type { MentionMark } from "../../../model/rooms/chatListRoom.ts";
import { getLastReadTs, ownReceipt, readPlace } from "../../../model/rooms/readPoint.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import { countThreadUnread } from "../../../model/threads/unread/countThreadUnread.ts";
import { isMuted } from "../../../model/threads/unread/notifyLevel.ts";
import { isPendingReadConfirmed } from "../../readState/isPendingReadConfirmed.ts";
import { dropConfirmedRead, type PendingRead } from "../../readState/pendingReads.ts";
import { isBeingRead } from "../../readState/roomBeingRead.ts";
import { isUndecrypted } from "../previews/pickPreviewEvent.ts";

/** The unread messages of a chat, with the replies in those of its threads that the user is part of. */
export function unreadCountOf(client: MatrixClient, room: Room, pendingRead?: PendingRead): number {
  const lastReadTs = () => getLastReadTs(room, room.myUserId);
  const replies = countThreadUnread(client, room, lastReadTs, markedUpTo(pendingRead));
  const inThreads = [...replies.values()].reduce((total, count) => total + count, 0);
  // The receipt for a new message goes out a moment later: until then its count would flash beside the open chat.
  if (isBeingRead(room.roomId)) return inThreads;
  if (!pendingRead?.sent || !isPendingReadConfirmed(room, room.myUserId, pendingRead))
    return unreadOutsideOfThreads(client, room, pendingRead) + inThreads;
  dropConfirmedRead(room.myUserId, room.roomId, pendingRead);
  return unreadOutsideOfThreads(client, room) + inThreads;
}

export function unreadOutsideOfThreads(client: MatrixClient, room: Room, pendingRead?: PendingRead): number {
  const count = countOutsideOfThreads(client, room);
  if (!pendingRead) return count;
  const since = room
    .getLiveTimeline()
    .getEvents()
    .filter((event) => event.getTs() > pendingRead.readUpTo);
  return Math.min(count, countAmong(client, room, since));
}

/** Who marks a chat as read means its threads too. */
const markedUpTo = (pendingRead?: PendingRead): number => (pendingRead?.seen ? 0 : (pendingRead?.readUpTo ?? 0));

/**
 * Whether something that the user hasn't read mentions them, be it further back than this device has loaded. Of what other
 * apps have encrypted the server can't tell: there, what the row has noted holds until the user's receipt moves.
 */
export function unreadMentions(
  client: MatrixClient,
  room: Room,
  before?: MentionMark,
  pendingRead?: PendingRead,
): MentionMark {
  const { myUserId: me } = room;
  const events = room.getLiveTimeline().getEvents();
  const { mentionedAt: noted = 0, mentionedPast } = before ?? {};
  const readTo = ownReceipt(room, me)?.eventId;
  const readHere = Math.max(events[readPlace(room).index]?.getTs() ?? 0, pendingRead?.readUpTo ?? 0);
  const isStillUnread = mentionedPast === readTo && noted > readHere;
  // A receipt whose event isn't loaded has the time when it was sent, which may be later than unread messages.
  const readTs = Math.max(Math.min(getLastReadTs(room, me), isStillUnread ? noted - 1 : Infinity), readHere);
  const found = findUnreadMentions(room, me, room.getMember(me)?.name, readTs).filter(
    (event) => event.getTs() > markedUpTo(pendingRead),
  );
  const isOutOfSight = isStillUnread && !events.some((event) => event.getTs() === noted && !isUndecrypted(event));
  const mentionedAt = found.findLast((event) => !threadRootOf(event))?.getTs() ?? (isOutOfSight ? noted : undefined);
  return {
    mentionsMe: found.length > 0 || isOutOfSight || hasMentionFurtherBack(client, room),
    mentionedAt,
    mentionedPast: mentionedAt ? readTo : undefined,
  };
}

export function hasMentionFurtherBack(client: MatrixClient, room: Room): boolean {
  const { highlights } = serverCounts(room.roomId);
  if (highlights === 0 || readPlace(room).index >= 0) return false;
  const isHighlighted = (event: MatrixEvent) => event.isRedacted() || asServer(client, event).tweaks?.highlight;
  return highlights > othersAmong(room, room.getLiveTimeline().getEvents()).filter(isHighlighted).length;
}

function countAmong(client: MatrixClient, room: Room, events: readonly MatrixEvent[]): number {
  return events.filter((event) => countsAsUnread(client, room, event)).length;
}

/** Of what lies further back than this device has loaded, only the server knows the number. */
function countOutsideOfThreads(client: MatrixClient, room: Room): number {
  const { index, receipt } = readPlace(room);
  const unread = room
    .getLiveTimeline()
    .getEvents()
    .slice(index + 1);
  const atHand = unread.filter((event) => countsAsUnread(client, room, event));
  if (receipt === "here" || (receipt === "none" && index >= 0)) return atHand.length;
  const counted = countOfServer(client, room, unread);
  // The server leaves out what came while the chat was muted and, without a receipt, before the last new name of the user.
  const surelyUnread = sinceReading(room, atHand).length;
  return Math.max(surelyUnread, index < 0 ? counted : Math.min(atHand.length, counted));
}

function sinceReading(room: Room, events: readonly MatrixEvent[]): MatrixEvent[] {
  const readTs = getLastReadTs(room, room.myUserId);
  return events.filter((event) => event.getTs() > readTs);
}

/** Whether more messages at hand are unread than the server counts. Further back there may be more of them. */
export function isMoreThanServerCounts(client: MatrixClient, room: Room): boolean {
  const unread = sinceReading(room, room.getLiveTimeline().getEvents());
  return countAmong(client, room, unread) > serverCounts(room.roomId).messages;
}

/**
 * Whether the server's count leaves doubts: it forgets what is deleted within seconds, but not what is deleted later, and
 * of what is gone nobody can tell whether it was a message or only an edit.
 */
export function hasDoubtfulDeletions(client: MatrixClient, room: Room): boolean {
  const events = othersAmong(room, room.getLiveTimeline().getEvents());
  return events.some((event) => event.isRedacted() && asServer(client, event).notify);
}

/** It also counts what turns out to be no message once it is decrypted, and what was deleted or silenced since. */
function countOfServer(client: MatrixClient, room: Room, unread: readonly MatrixEvent[]): number {
  const { messages: all, highlights } = serverCounts(room.roomId);
  const messages = isMuted(client, room.roomId) ? highlights : all;
  if (messages === 0) return 0;
  const isMiscounted = (event: MatrixEvent) => !countsAsUnread(client, room, event) && asServer(client, event).notify;
  return Math.max(0, messages - othersAmong(room, unread).filter(isMiscounted).length);
}

function othersAmong(room: Room, events: readonly MatrixEvent[]): MatrixEvent[] {
  return events.filter((event) => event.getSender() !== room.myUserId && !threadRootOf(event));
}

/** How the push rules judge an event by what the server can read of it. */
function asServer(client: MatrixClient, event: MatrixEvent) {
  return client.pushProcessor.actionsForEvent(event.isEncrypted() ? new MatrixEvent(event.event) : event);
}

import { type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import { serverCounts } from "../../../app/client/roomStore/serverCounts.ts";
import { countsAsUnread } from "../../../model/alerts/countsAsUnread.ts";
import { findUnreadMentions } from "../../../model/messages/mentions/findUnreadMentions.ts";
import { getLastReadTs, readPlace } from "../../../model/rooms/readPoint.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import { countThreadUnread } from "../../../model/threads/unread/countThreadUnread.ts";
import { isPendingReadConfirmed } from "../../readState/isPendingReadConfirmed.ts";
import { dropPendingReadOfEarlierRun, type PendingRead } from "../../readState/pendingReads.ts";
import { isBeingRead } from "../../readState/roomBeingRead.ts";

/** The unread messages of a chat, with the replies in those of its threads that the user is part of. */
export function unreadCountOf(client: MatrixClient, room: Room, pendingRead?: PendingRead): number {
  const replies = countThreadUnread(client, room, () => getLastReadTs(room, room.myUserId));
  const inThreads = [...replies.values()].reduce((total, count) => total + count, 0);
  // The receipt for a new message goes out a moment later: until then its count would flash beside the open chat.
  if (isBeingRead(room.roomId)) return inThreads;
  const count = countOutsideOfThreads(client, room) + inThreads;
  if (!pendingRead) return count;
  if (pendingRead.sent && isPendingReadConfirmed(room, room.myUserId, pendingRead)) {
    dropPendingReadOfEarlierRun(room.myUserId, room.roomId, pendingRead);
    return count;
  }
  const since = room
    .getLiveTimeline()
    .getEvents()
    .filter((event) => event.getTs() > pendingRead.readUpTo);
  return Math.min(count, countAmong(client, room, since));
}

/** Whether something that the user hasn't read mentions them, be it further back than this device has loaded. */
export function hasUnreadMention(client: MatrixClient, room: Room): boolean {
  const { myUserId: me } = room;
  return findUnreadMentions(room, me, room.getMember(me)?.name).length > 0 || hasMentionFurtherBack(client, room);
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
  const atHand = countAmong(client, room, unread);
  if (receipt === "here" || (receipt === "none" && index >= 0)) return atHand;
  const counted = countOfServer(client, room, unread);
  // Without a receipt, the server begins anew with each new name of the user.
  if (receipt === "none") return Math.max(atHand, counted);
  return index < 0 ? counted : Math.min(atHand, counted);
}

/** It also counts what turns out to be no message once it is decrypted, and what was deleted or silenced since. */
function countOfServer(client: MatrixClient, room: Room, unread: readonly MatrixEvent[]): number {
  const { messages } = serverCounts(room.roomId);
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

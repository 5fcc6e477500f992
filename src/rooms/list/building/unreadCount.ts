import { EventType, type MatrixClient, MatrixEvent, NotificationCountType, type Room } from "matrix-js-sdk";
import { serverUnreadCount } from "../../../app/client/roomStore/serverCounts.ts";
import { decideAlert } from "../../../model/alerts/decideAlert.ts";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../../../model/cards/agentRequest.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { ownReceipt, receiptTime } from "../../../model/rooms/readPoint.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import { countThreadUnread, quietThreadReplies } from "../../../model/threads/unread/countThreadUnread.ts";
import { isPendingReadConfirmed } from "../../readState/isPendingReadConfirmed.ts";
import { dropPendingReadOfEarlierRun, type PendingRead } from "../../readState/pendingReads.ts";
import { isBeingRead } from "../../readState/roomBeingRead.ts";
import { isEdit } from "../previews/pickPreviewEvent.ts";

/** The unread messages of a chat, with the replies in those of its threads that the user is part of. */
export function unreadCountOf(client: MatrixClient, room: Room, pendingRead: PendingRead | undefined): number {
  // The receipt for a new message goes out a moment later: until then its count would flash beside the open chat.
  if (isBeingRead(room.roomId)) return sum(countThreadUnread(client, room));
  const count = room.hasEncryptionStateEvent() ? countInEncryptedRoom(client, room) : countInPlainRoom(client, room);
  if (!pendingRead) return count;
  if (pendingRead.sent && isPendingReadConfirmed(room, room.myUserId, pendingRead)) {
    dropPendingReadOfEarlierRun(room.myUserId, room.roomId, pendingRead);
    return count;
  }
  return Math.min(count, countNotifying(client, liveEventsAfter(room, pendingRead.readUpTo)));
}

/** Other people's messages outside of threads that the push rules let through. */
function countNotifying(client: MatrixClient, events: readonly MatrixEvent[]): number {
  const counts = (event: MatrixEvent) =>
    isOthersInMain(client, event) && hasRow(event) && client.getPushActionsForEvent(event)?.notify;
  return events.filter(counts).length;
}

/** Where the user's read marker stands in the live timeline, or -1. Writing moves it too. */
export function readMarkerPlace(room: Room): number {
  const markerId = room.getEventReadUpTo(room.myUserId);
  const events = room.getLiveTimeline().getEvents();
  return markerId ? events.findLastIndex((event) => event.getId() === markerId) : -1;
}

/** Of what lies further back than this device has loaded, only the server knows the number. */
function countInEncryptedRoom(client: MatrixClient, room: Room): number {
  const place = readMarkerPlace(room);
  const unread = room
    .getLiveTimeline()
    .getEvents()
    .slice(place + 1);
  const base = place < 0 ? serversCount(client, room, unread) : countNotifying(client, unread);
  const silenced = base && countSilencedMessages(client, room, unread);
  return Math.max(0, base - silenced) + sum(countThreadUnread(client, room));
}

/** The server also counts what turns out to be no message once it is decrypted, and what was deleted since. */
function serversCount(client: MatrixClient, room: Room, unread: readonly MatrixEvent[]): number {
  const count = serverUnreadCount(room.roomId);
  if (count === 0) return 0;
  const isMiscounted = (event: MatrixEvent) =>
    event.getSender() !== room.myUserId &&
    !threadRootOf(event) &&
    countNotifying(client, [event]) === 0 &&
    client.pushProcessor.actionsForEvent(asSent(event)).notify;
  return Math.max(0, count - unread.filter(isMiscounted).length);
}

const asSent = (event: MatrixEvent): MatrixEvent => (event.isEncrypted() ? new MatrixEvent(event.event) : event);

function countInPlainRoom(client: MatrixClient, room: Room): number {
  const readAt = receiptTime(room, room.myUserId);
  const counted = room.getUnreadNotificationCount() || room.getUnreadNotificationCount(NotificationCountType.Highlight);
  const base = Math.min(counted, countWhatIsLeft(room));
  const quiet = base && quietThreadReplies(client, room, readAt);
  // Replies after the receipt are in the server's number already.
  return Math.max(0, base - quiet) + sum(countThreadUnread(client, room, readAt));
}

/** The server goes on counting what was deleted half a minute after it was sent, or later. */
function countWhatIsLeft(room: Room): number {
  const receipt = ownReceipt(room, room.myUserId);
  const events = room.getLiveTimeline().getEvents();
  const place = events.findLastIndex((event) => event.getId() === receipt?.eventId);
  if (place < 0) return Infinity;
  const isLeft = (event: MatrixEvent) =>
    event.getSender() !== room.myUserId && !event.isState() && !event.isRedaction() && !event.isRedacted();
  return events.slice(place + 1).filter(isLeft).length;
}

/** Those that the push rules count, though their sender has marked them as quiet. */
function countSilencedMessages(client: MatrixClient, room: Room, unread: readonly MatrixEvent[]): number {
  const readAt = receiptTime(room, room.myUserId);
  const isSilenced = (event: MatrixEvent) =>
    event.getTs() > readAt &&
    event.getType() === EventType.RoomMessage &&
    decideAlert(client, event, room.myUserId, room.getJoinedMemberCount()) === false;
  return countNotifying(client, unread.filter(isSilenced));
}

function isOthersInMain(client: MatrixClient, event: MatrixEvent): boolean {
  return event.getSender() !== client.getUserId() && !event.isRedacted() && !threadRootOf(event);
}

/** Edits and answers to cards show in the messages that they are about. */
const hasRow = (event: MatrixEvent): boolean =>
  !isEdit(event) && !(REQUEST_RESPONSE_CONTENT_KEY in readContent(event.getContent()));

function liveEventsAfter(room: Room, time: number): MatrixEvent[] {
  const events = room.getLiveTimeline().getEvents();
  return events.filter((event) => event.getTs() > time);
}

const sum = (counts: ReadonlyMap<string, number>) => [...counts.values()].reduce((total, count) => total + count, 0);

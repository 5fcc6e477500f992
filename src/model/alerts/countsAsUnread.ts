import {
  EventType,
  type IPushRules,
  type MatrixClient,
  type MatrixEvent,
  RelationType,
  type Room,
} from "matrix-js-sdk";
import { isBookkeeping } from "../messages/content/bookkeeping.ts";
import { isFromBlocked } from "../people/ignoredUsers.ts";
import { threadRootOf } from "../threads/threadReplies.ts";
import { decideAlert } from "./decideAlert.ts";

const COUNTED_TYPES: readonly string[] = [EventType.RoomMessage, EventType.RoomMessageEncrypted, EventType.CallInvite];

const CALL_STEPS_OF_CALLEE: readonly string[] = [EventType.CallAnswer, EventType.CallReject, EventType.CallHangup];

/** Under which rules the client has judged an event: it keeps its verdict when a chat is muted. */
const judgedBy = new WeakMap<MatrixEvent, IPushRules | undefined>();

/** Whether an event outside of threads counts until the user has read it: what somebody said that may notify them. */
export function countsAsUnread(client: MatrixClient, room: Room, event: MatrixEvent): boolean {
  if (!isSaidByAnother(client, room, event) || isTakenCall(room, event)) return false;
  return decideAlert(client, event, room.myUserId, room.getJoinedMemberCount()) ?? mayNotify(client, event);
}

/** Whether somebody else said something with an event, outside of threads. */
export function isSaidByAnother(client: MatrixClient, room: Room, event: MatrixEvent): boolean {
  if (event.getSender() === room.myUserId || event.isRedacted() || !COUNTED_TYPES.includes(event.getType()))
    return false;
  // Edits and answers to cards show in the messages that they are about.
  if (event.isRelation(RelationType.Replace) || isBookkeeping(event)) return false;
  return !threadRootOf(event) && !isFromBlocked(client, event);
}

/** The user has answered or declined it, here or on another device. */
function isTakenCall(room: Room, invite: MatrixEvent): boolean {
  if (invite.getType() !== EventType.CallInvite) return false;
  const callId: unknown = invite.getOriginalContent().call_id;
  const isStepOfUser = (event: MatrixEvent) =>
    event.getSender() === room.myUserId &&
    CALL_STEPS_OF_CALLEE.includes(event.getType()) &&
    event.getOriginalContent().call_id === callId;
  return room.getLiveTimeline().getEvents().some(isStepOfUser);
}

function mayNotify(client: MatrixClient, event: MatrixEvent): boolean {
  const isOutdated = judgedBy.get(event) !== client.pushRules;
  judgedBy.set(event, client.pushRules);
  return client.getPushActionsForEvent(event, isOutdated)?.notify === true;
}

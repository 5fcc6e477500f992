import {
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  type Room,
  RoomEvent,
  type RoomMember,
  type RoomState,
  RoomStateEvent,
} from "matrix-js-sdk";
import { directRoomsWith, isListedAsDirect } from "../../model/rooms/directChats.ts";
import { findJoinedDMWith, isPrivateWith } from "../../model/rooms/findDirectChats.ts";
import { useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";
import { touchRoomAt } from "../../model/rooms/touchedRooms.ts";
import { recordDMInMDirect } from "../direct/changeDirectChats.ts";
import { isSilent } from "../direct/silentTwins.ts";

const FILING_RETRY_MS = 10_000;

/** The rooms that are being filed as direct chats. */
const filing = new Set<string>();

/**
 * A direct chat that the user has opened is an invitation until the other side comes: it has no row. Unless the user is in
 * another chat with them: that one opens by their name, and what was written here would be out of reach.
 */
export function isUnansweredDirectChat(client: MatrixClient, room: Room): boolean {
  const invitee = readPendingInvitee(room)?.invitee;
  if (!invitee || invitee === room.myUserId || isListedAsDirect(client, room.roomId)) return false;
  const membership = room.getMember(invitee)?.membership ?? KnownMembership.Invite;
  if (membership !== KnownMembership.Invite || room.getJoinedMemberCount() > 1) return false;
  return isSilent(room) || !findJoinedDMWith(client, invitee, room.roomId);
}

/** Brings the account's list of direct chats and the outgoing invitations in line with a room that the user is in. */
export function followPendingInvitee(client: MatrixClient, room: Room): void {
  const marker = readPendingInvitee(room);
  if (!marker || marker.invitee === marker.creator) return;
  const { roomId } = room;
  if (marker.invitee === room.myUserId) {
    if (isPrivateWith(room, marker.creator)) fileAsDirect(client, roomId, marker.creator);
    return;
  }
  const member = room.getMember(marker.invitee);
  if (!member) return;
  if (member.membership === KnownMembership.Invite) {
    if (room.getJoinedMemberCount() <= 1 || !isListedAsDirect(client, roomId)) restoreOutgoingInvite(member);
    return;
  }
  dropOutgoingInvite(member);
  const isIn = member.membership === KnownMembership.Join && isPrivateWith(room, member.userId);
  if (isIn && !isListedAsDirect(client, roomId)) fileAsDirect(client, roomId, member.userId);
}

/** Takes an outgoing invitation out when it is answered or its room is left, also in rooms that another app made. */
export function watchOutgoingInvites(client: MatrixClient): () => void {
  const onMembership = (event: MatrixEvent, _state: RoomState, member: RoomMember) => {
    if (event.getStateKey() !== member.userId) return;
    if (member.membership === KnownMembership.Invite || !dropOutgoingInvite(member)) return;
    if (member.membership === KnownMembership.Join) fileAsDirect(client, member.roomId, member.userId);
  };
  client.on(RoomStateEvent.Members, onMembership).on(RoomEvent.MyMembership, onMyMembership);
  return () => client.off(RoomStateEvent.Members, onMembership).off(RoomEvent.MyMembership, onMyMembership);
}

function onMyMembership(room: Room, membership: string): void {
  if (membership !== KnownMembership.Leave && membership !== KnownMembership.Ban) return;
  const { outgoingInvites, removeOutgoingInvite } = useInvitesStore.getState();
  for (const { userId, roomId } of Object.values(outgoingInvites)) {
    if (roomId === room.roomId) removeOutgoingInvite(userId);
  }
}

function restoreOutgoingInvite(member: RoomMember): void {
  const { userId, roomId, name } = member;
  const { outgoingInvites, addOutgoingInvite } = useInvitesStore.getState();
  if (outgoingInvites[userId]) return;
  const avatarUrl = member.getMxcAvatarUrl();
  addOutgoingInvite(userId, { userId, roomId, displayName: name, avatarUrl, timestamp: Date.now() });
}

/** Answers whether there was one for this member of this room. */
function dropOutgoingInvite({ userId, roomId }: RoomMember): boolean {
  const { outgoingInvites, removeOutgoingInvite } = useInvitesStore.getState();
  if (outgoingInvites[userId]?.roomId !== roomId) return false;
  removeOutgoingInvite(userId);
  return true;
}

function fileAsDirect(client: MatrixClient, roomId: string, userId: string): void {
  if (filing.has(roomId) || directRoomsWith(client, userId).includes(roomId)) return;
  filing.add(roomId);
  recordDMInMDirect(client, roomId, userId)
    .catch((error: unknown) => {
      console.error("[useRooms] Failed to update m.direct:", error);
      touchRoomAt(roomId, Date.now() + FILING_RETRY_MS);
    })
    .finally(() => filing.delete(roomId));
}

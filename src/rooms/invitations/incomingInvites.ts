/*
 * Works out from the client's rooms which invitations to show, and writes them to the invites
 * store. Each invited room is read into a plain record, those from ignored people are dropped, and
 * several direct ones from one person shrink to the newest. The store is written only when the
 * resulting set of rooms differs from what it holds.
 */
import { EventType, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { type IncomingInvite, useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { isSystemRoom } from "../../model/rooms/systemRoom.ts";

interface InviteOrigin {
  roomId: string;
  /** Who invites. */
  userId: string;
  direct: boolean;
  /**
   * The time of the membership event, or zero without one. It decides between direct invitations
   * of the same person.
   */
  at: number;
}

/** The rooms to list: every invitation to a group, and of each person's direct ones only the newest. */
function keepNewestDirectInvites(invites: readonly InviteOrigin[]): Set<string> {
  // Direct invitations from one person at 5 and 9 leave the one at 9; at equal times the first one
  // read stays.
  const newest = new Map<string, InviteOrigin>();
  for (const invite of invites.filter(({ direct }) => direct)) {
    const known = newest.get(invite.userId);
    if (!known || invite.at > known.at) newest.set(invite.userId, invite);
  }
  const listed = invites.filter((invite) => !invite.direct || newest.get(invite.userId) === invite);
  return new Set(listed.map(({ roomId }) => roomId));
}

/** Puts the invitations that wait for the user into their store, when they are others than before. */
export function reconcileIncomingInvites(client: MatrixClient): void {
  const { incomingInvites: stored, setIncomingInvites } = useInvitesStore.getState();
  const invites = client
    .getRooms()
    .filter((room) => room.getMyMembership() === KnownMembership.Invite && !isSystemRoom(room))
    .flatMap((room) => readInvite(room) ?? [])
    .filter(({ userId }) => !client.isUserIgnored(userId));
  const listed = keepNewestDirectInvites(invites);
  // Equal size plus every ID being stored means the same set. Just the IDs are compared, so a new
  // name or picture alone doesn't cause a write.
  if (listed.size === Object.keys(stored).length && [...listed].every((roomId) => roomId in stored)) return;
  setIncomingInvites(
    invites
      .filter(({ roomId }) => listed.has(roomId))
      .map(({ roomId, userId, displayName, avatarUrl }) => {
        // An invitation already listed keeps its time when others come or go.
        const timestamp = stored[roomId]?.timestamp ?? Date.now();
        return [roomId, { roomId, userId, displayName, avatarUrl, timestamp }];
      }),
  );
}

/**
 * Without the user's own membership event or its sender there is nobody to name as inviter, and
 * the caller's flatMap drops the room.
 */
function readInvite(room: Room): (InviteOrigin & Omit<IncomingInvite, "timestamp">) | undefined {
  const event = room.currentState.getStateEvents(EventType.RoomMember, room.myUserId);
  const userId = event?.getSender();
  if (!event || !userId) return undefined;
  const inviter = room.getMember(userId);
  const avatarUrl: unknown = inviter?.getMxcAvatarUrl();
  return {
    roomId: room.roomId,
    userId,
    direct: event.getContent().is_direct === true,
    at: event.getTs() || 0,
    displayName: inviter?.name || userId,
    avatarUrl: typeof avatarUrl === "string" ? avatarUrl : undefined,
  };
}

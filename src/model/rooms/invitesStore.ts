import { create } from "zustand";
import { withoutKey } from "../../app/values/withoutKey.ts";

/** An invitation that waits for the signed-in user. */
export interface IncomingInvite {
  roomId: string;
  /** Who invites. */
  userId: string;
  displayName: string;
  avatarUrl?: string;
  /** When this device first saw it. */
  timestamp: number;
}

/** A direct chat whose other side has not answered yet. */
export interface OutgoingInvite {
  /** Who is invited. */
  userId: string;
  /** A temporary ID beginning with "pending-" while the room is being created. */
  roomId: string;
  displayName?: string;
  avatarUrl?: string;
  timestamp: number;
}

interface InvitesState {
  /** By room ID. */
  incomingInvites: Readonly<Record<string, IncomingInvite>>;
  /** By the invited user's ID. */
  outgoingInvites: Readonly<Record<string, OutgoingInvite>>;
  addOutgoingInvite(userId: string, invite: OutgoingInvite): void;
  removeOutgoingInvite(userId: string): void;
  removeIncomingInvite(roomId: string): void;
  /** Takes a map, or pairs of room ID and invitation. */
  setIncomingInvites(invites: Iterable<readonly [string, IncomingInvite]>): void;
}

export const useInvitesStore = create<InvitesState>()((set) => ({
  incomingInvites: {},
  outgoingInvites: {},
  addOutgoingInvite: (userId, invite) =>
    set((state) => ({ outgoingInvites: { ...state.outgoingInvites, [userId]: invite } })),
  removeOutgoingInvite: (userId) => set((state) => ({ outgoingInvites: withoutKey(state.outgoingInvites, userId) })),
  removeIncomingInvite: (roomId) => set((state) => ({ incomingInvites: withoutKey(state.incomingInvites, roomId) })),
  setIncomingInvites: (invites) => set({ incomingInvites: Object.fromEntries(invites) }),
}));

/*
 * Lists the groups shared with somebody by reading the client's rooms on each render. The effect
 * loads the members still missing and then forces another render, because the rooms change in
 * place and React can't notice that.
 */
import { KnownMembership, type Room } from "matrix-js-sdk";
import { useEffect, useReducer } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { allRooms, useRoomsStore } from "../../model/rooms/roomsStore.ts";

const ADMIN_LEVEL = 100;

export interface SharedGroup {
  roomId: string;
  members: number;
  /** The user is, not the other. */
  isAdmin: boolean;
}

/** The groups that the user is in with somebody. Members load lazily, so more may turn up. */
export function useSharedGroups(userId: string): SharedGroup[] {
  // Stays 0 until the store is built; a later change in the count runs the effect again for rooms
  // that have come in.
  const roomCount = useRoomsStore((state) => (state.built ? allRooms(state).length : 0));
  const [, readAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const unloaded = roomCount > 0 ? joinedGroups().filter((room) => !room.membersLoaded()) : [];
    // `allSettled` lets the list be read again even if some rooms failed to load.
    if (unloaded.length > 0)
      void Promise.allSettled(unloaded.map((room) => room.loadMembersIfNeeded())).then(readAgain);
  }, [roomCount]);
  return listSharedGroups(userId);
}

function listSharedGroups(userId: string): SharedGroup[] {
  return joinedGroups()
    .filter((room) => room.hasMembershipState(userId, KnownMembership.Join))
    .map((room) => ({
      roomId: room.roomId,
      members: room.getJoinedMemberCount(),
      isAdmin: (room.getMember(room.myUserId)?.powerLevel ?? 0) >= ADMIN_LEVEL,
    }));
}

function joinedGroups(): Room[] {
  const rows = useRoomsStore.getState().rooms;
  // A room without a row in the store is left out too, as it isn't yet known to be a group.
  return (getClient()?.getRooms() ?? []).filter(({ roomId }) => rows[roomId]?.isDirect === false);
}

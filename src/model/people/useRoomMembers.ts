import {
  ClientEvent,
  KnownMembership,
  type MatrixClient,
  type Room,
  type RoomMember,
  RoomStateEvent,
} from "matrix-js-sdk";
import { useMemo, useSyncExternalStore } from "react";
import { shallow } from "zustand/shallow";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useLoadedMembers } from "./useLoadedMembers.ts";

/** Those who are in a room or invited to it: at once the ones at hand, then all. */
export function useRoomMembers(roomId: string | undefined): readonly RoomMember[] {
  const clientReady = useSessionStore((state) => state.clientReady);
  const client = clientReady ? getClient() : undefined;
  useLoadedMembers(client && roomId);
  const { subscribe, read } = useMemo(() => followMembers(client, roomId), [client, roomId]);
  return useSyncExternalStore(subscribe, read);
}

function followMembers(client: MatrixClient | undefined, roomId: string | undefined) {
  let members = membersOf(client?.getRoom(roomId));
  function subscribe(changed: () => void): () => void {
    let touched = false;
    const onMember = (_event: unknown, _state: unknown, member: RoomMember) => {
      touched ||= member.roomId === roomId;
    };
    const readAgain = () => {
      touched = false;
      members = membersOf(client?.getRoom(roomId));
      changed();
    };
    // Once for each batch of state, not for each of its members.
    const onUpdate = () => touched && readAgain();
    const onRoom = (room: Room | null | undefined) => {
      if (!room || room.roomId !== roomId) return;
      // Lists of many rooms would else be drawn three times as they come.
      if (!shallow(members, membersOf(room))) readAgain();
    };
    client?.on(RoomStateEvent.Members, onMember).on(RoomStateEvent.Update, onUpdate).on(ClientEvent.Room, onRoom);
    onRoom(client?.getRoom(roomId));
    return () =>
      client?.off(RoomStateEvent.Members, onMember).off(RoomStateEvent.Update, onUpdate).off(ClientEvent.Room, onRoom);
  }
  return { subscribe, read: () => members };
}

function membersOf(room: Room | null | undefined): RoomMember[] {
  const members = room?.getMembers() ?? [];
  return members.filter(
    ({ membership }) => membership === KnownMembership.Join || membership === KnownMembership.Invite,
  );
}

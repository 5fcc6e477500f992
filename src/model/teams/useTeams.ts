import {
  ClientEvent,
  EventType,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  type Room,
  RoomEvent,
  RoomStateEvent,
} from "matrix-js-sdk";
import { useMemo, useSyncExternalStore } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getRoomTeam, onOwnTeamChange } from "./roomTeam.ts";
import { TEAM_EVENT_TYPE, type TeamRecord } from "./teamRecord.ts";

export interface LedTeam {
  roomId: string;
  team: TeamRecord;
  /** The room's picture. */
  avatarUrl?: string;
}

/** The teams that the user leads, by name. */
export function listTeamsILead(client: MatrixClient): LedTeam[] {
  const me = client.getUserId() ?? "";
  const led: LedTeam[] = [];
  for (const room of client.getRooms()) {
    if (room.getMyMembership() !== KnownMembership.Join) continue;
    const team = getRoomTeam(room);
    if (team?.roles[me] !== "lead") continue;
    led.push({ roomId: room.roomId, team, avatarUrl: room.getMxcAvatarUrl() ?? undefined });
  }
  return led.toSorted((one, other) => one.team.name.localeCompare(other.team.name));
}

/** The teams that the user leads, kept current. The list stays the same object while nothing in it changes. */
export function useTeamsILead(): readonly LedTeam[] {
  // Before that the rooms come one by one, and each would lead through all of them.
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  const client = hasRooms ? getClient() : undefined;
  const { subscribe, read } = useMemo(
    () => followTeams(client, () => (client ? listTeamsILead(client) : [])),
    [client],
  );
  return useSyncExternalStore(subscribe, read);
}

/** The team of a room, kept current: null when it has none, nothing while that isn't known yet. */
export function useRoomTeam(roomId: string | undefined): TeamRecord | null | undefined {
  const clientReady = useSessionStore((state) => state.clientReady);
  // A room that the kept copy lacks may come with the first sync.
  const allRoomsHere = useSessionStore((state) => state.cryptoReady && !state.syncUpdating);
  const client = clientReady ? getClient() : undefined;
  const { subscribe, read } = useMemo(() => {
    const readTeam = () => {
      // A link may name anything. For what every object has, the client would give that.
      const room = roomId?.startsWith("!") ? client?.getRoom(roomId) : undefined;
      return isLeft(room) ? undefined : getRoomTeam(room);
    };
    return followTeams(client, readTeam, roomId);
  }, [client, roomId]);
  return useSyncExternalStore(subscribe, read) ?? (client && allRoomsHere ? null : undefined);
}

/** Only a lead whose team is set up changes it, and only while the room lets them. */
export function canEditTeam(roomId: string, team: TeamRecord | null | undefined): boolean {
  const client = getClient();
  const me = client?.getUserId();
  if (!client || !me || !team || team.setup || team.roles[me] !== "lead") return false;
  return client.getRoom(roomId)?.currentState.maySendStateEvent(TEAM_EVENT_TYPE, me) ?? false;
}

const isLeft = (room: Room | null | undefined) =>
  room?.getMyMembership() === KnownMembership.Leave || room?.getMyMembership() === KnownMembership.Ban;

/** Reads anew after whatever bears on teams, in one room or in all. */
function followTeams<Value>(client: MatrixClient | undefined, readNow: () => Value, roomId?: string) {
  let value = readNow();
  function subscribe(changed: () => void): () => void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const readAgain = () => {
      timer = undefined;
      const news = readNow();
      if (JSON.stringify(news) === JSON.stringify(value)) return;
      value = news;
      changed();
    };
    // A first sync brings a thousand rooms at once.
    const soon = () => (timer ??= setTimeout(readAgain));
    const onRoom = (room: Room) => {
      if (!roomId || room.roomId === roomId) soon();
    };
    const onState = (event: MatrixEvent) => {
      const type = event.getType();
      if (type !== TEAM_EVENT_TYPE && type !== EventType.RoomAvatar) return;
      if (!roomId || event.getRoomId() === roomId) soon();
    };
    client?.on(ClientEvent.Room, onRoom).on(RoomEvent.MyMembership, onRoom).on(RoomStateEvent.Events, onState);
    const stopOwnChanges = onOwnTeamChange(readAgain);
    readAgain();
    return () => {
      clearTimeout(timer);
      stopOwnChanges();
      client?.off(ClientEvent.Room, onRoom).off(RoomEvent.MyMembership, onRoom).off(RoomStateEvent.Events, onState);
    };
  }
  return { subscribe, read: () => value };
}

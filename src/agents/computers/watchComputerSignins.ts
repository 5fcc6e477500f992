/*
 * Follows the sign-in requests that agents make in chats and reports the first open one, or
 * undefined. Sign-in events, new rooms, changed memberships and changes to the user's list of
 * agents lead to the same `check`, which works everything out afresh. Between checks the watch
 * keeps just the set of rooms where somebody has asked, which spares it from reading all timelines
 * again.
 */
import { ClientEvent, KnownMembership, type MatrixClient, type MatrixEvent, RoomEvent, SyncState } from "matrix-js-sdk";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { watchSigninEvents } from "../../signin/approve/watchSigninEvents.ts";
import {
  type ComputerSigninRequest,
  findComputerSigninRequests,
  inOrderOfAsking,
  parseComputerSigninRequest,
} from "./computerSigninRequests.ts";
import { joinAgentChats } from "./joinAgentChats.ts";

interface ComputerSigninWatch {
  /** Tells `onOpen` what is open now. */
  check(): void;
  stop(): void;
}

/**
 * Takes a request from any sender: whose agent it is gets decided at each check, as the list of
 * agents may load later.
 */
const hasAsked = (event: MatrixEvent) => parseComputerSigninRequest(event, () => true) !== undefined;
const isMyAgent = (userId: string) => useMyAgentsStore.getState().agents.some((agent) => agent.userId === userId);

/** Tells which request of the user's agents is open, if any, whenever that may have changed. */
export function watchComputerSignins(
  client: MatrixClient,
  onOpen: (request: ComputerSigninRequest | undefined) => void,
): ComputerSigninWatch {
  /** Where somebody has asked. Only the first look goes through all rooms. */
  let asking: Set<string> | undefined;

  function check(): void {
    // Leaves `asking` unset, so the one look through all rooms waits until the client is syncing.
    if (client.getSyncState() !== SyncState.Syncing) return;
    joinAgentChats(client, isMyAgent);
    asking ??= roomsWithRequests(client);
    onOpen(findOpenRequests(client, asking)[0]);
  }

  const stopWatching = watchSigninEvents(client, {
    check,
    onEvent(event) {
      // Before the first look there is no set to add to; that look then reads the event from its
      // room's timeline.
      asking?.add(event.getRoomId() ?? "");
      const asked = parseComputerSigninRequest(event, () => true);
      // Perhaps an agent that was made on another device.
      if (asked && asked.expiresTs > Date.now() && !isMyAgent(asked.agentId)) void useMyAgentsStore.getState().load();
    },
  });
  const stopFollowing = useMyAgentsStore.subscribe(({ agents }, before) => {
    // A request found earlier may turn out to come from one of the user's agents once the list has
    // changed.
    if (agents !== before.agents) check();
  });
  client.on(ClientEvent.Room, check).on(RoomEvent.MyMembership, check);
  return {
    check,
    stop() {
      client.off(ClientEvent.Room, check).off(RoomEvent.MyMembership, check);
      stopWatching();
      stopFollowing();
    },
  };
}

function roomsWithRequests(client: MatrixClient): Set<string> {
  const rooms = client.getRooms().filter((room) => room.getLiveTimeline().getEvents().some(hasAsked));
  return new Set(rooms.map((room) => room.roomId));
}

function findOpenRequests(client: MatrixClient, roomIds: ReadonlySet<string>): ComputerSigninRequest[] {
  // A room that the client doesn't know gives an empty list here and so drops out.
  const rooms = [...roomIds].flatMap((roomId) => client.getRoom(roomId) ?? []);
  const joined = rooms.filter((room) => room.getMyMembership() === KnownMembership.Join);
  return inOrderOfAsking(findComputerSigninRequests(joined, isMyAgent, Date.now()));
}

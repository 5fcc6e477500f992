import { KnownMembership, type MatrixClient, SyncState } from "matrix-js-sdk";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { readSigninRequest } from "../../signin/approve/signinRequest.ts";
import { watchSigninEvents } from "../../signin/approve/watchSigninEvents.ts";
import { type ComputerSigninRequest, findComputerSigninRequests, inOrderOfAsking } from "./computerSigninRequests.ts";

interface ComputerSigninWatch {
  /** Tells `onOpen` what is open now. */
  check(): void;
  stop(): void;
}

const isMyAgent = (userId: string) => useMyAgentsStore.getState().agents.some((agent) => agent.userId === userId);

/** Tells which request of the user's agents is open, if any, whenever that may have changed. */
export function watchComputerSignins(
  client: MatrixClient,
  onOpen: (request: ComputerSigninRequest | undefined) => void,
): ComputerSigninWatch {
  /** Where somebody has asked. Only the first look goes through all rooms. */
  let asking: Set<string> | undefined;

  function check(): void {
    if (client.getSyncState() !== SyncState.Syncing) return;
    asking ??= roomsWithRequests(client);
    onOpen(findOpenRequests(client, asking)[0]);
  }

  const stopWatching = watchSigninEvents(client, {
    check,
    onEvent(event) {
      asking?.add(event.getRoomId() ?? "");
      const asked = readSigninRequest(event.getContent());
      // Perhaps an agent that was made on another device.
      if (asked && asked.expiresTs > Date.now() && !isMyAgent(event.getSender() ?? "")) {
        void useMyAgentsStore.getState().load();
      }
    },
  });
  const stopFollowing = useMyAgentsStore.subscribe(({ agents }, before) => {
    if (agents !== before.agents) check();
  });
  return {
    check,
    stop() {
      stopWatching();
      stopFollowing();
    },
  };
}

function roomsWithRequests(client: MatrixClient): Set<string> {
  const rooms = client.getRooms().filter((room) =>
    room
      .getLiveTimeline()
      .getEvents()
      .some((event) => readSigninRequest(event.getContent())),
  );
  return new Set(rooms.map((room) => room.roomId));
}

function findOpenRequests(client: MatrixClient, roomIds: ReadonlySet<string>): ComputerSigninRequest[] {
  const now = Date.now();
  const requests = [...roomIds].flatMap((roomId) => {
    const room = client.getRoom(roomId);
    return room?.getMyMembership() === KnownMembership.Join ? findComputerSigninRequests(room, isMyAgent, now) : [];
  });
  return inOrderOfAsking(requests);
}

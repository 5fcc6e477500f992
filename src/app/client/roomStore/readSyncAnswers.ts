import { EventType, type ISyncResponse, type MatrixClient, RelationType } from "matrix-js-sdk";
import type { RequestStep } from "../outgoingSteps.ts";
import { type JoinedRooms, noteServerCounts } from "./serverCounts.ts";

/** Looks at each answer before the client tells anybody what is in it. */
export const readSyncAnswers: RequestStep =
  (client, pass) =>
  async (...args) => {
    const answer = await pass(...args);
    if (args[1] === "/sync") {
      const rooms = (answer as ISyncResponse).rooms?.join;
      noteServerCounts(rooms);
      dropReplacedMembers(client, rooms);
      nameRoomOfEdits(rooms);
    }
    return answer;
  };

/**
 * Who changes their name and writes at the same moment does both at once for the homeserver. It then tells with the message
 * who they were before, and the client would take that for news.
 */
export function dropReplacedMembers(client: MatrixClient, rooms: JoinedRooms | undefined): void {
  for (const [roomId, joined] of Object.entries(rooms ?? {})) {
    const known = client.getRoom(roomId)?.currentState;
    if (!known || !joined?.state?.events) continue;
    joined.state.events = joined.state.events.filter(({ type, state_key: userId = "", event_id: eventId }) => {
      const replaced =
        type === EventType.RoomMember && known.getStateEvents(type, userId)?.getUnsigned().replaces_state;
      return !replaced || replaced !== eventId;
    });
  }
}

/** The homeserver leaves the room out of the edit that it puts into a message; the client couldn't ever decrypt that. */
export function nameRoomOfEdits(rooms: JoinedRooms | undefined): void {
  for (const [roomId, joined] of Object.entries(rooms ?? {})) {
    for (const { unsigned } of joined?.timeline?.events ?? []) {
      const edit = unsigned?.["m.relations"]?.[RelationType.Replace];
      if (edit) edit.room_id = roomId;
    }
  }
}

import { skipToken } from "@tanstack/react-query";
import { useAnswer } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";

/**
 * Until its members are loaded, a room knows only those who wrote lately: a view that names others would show their IDs.
 * Nothing is loaded without a room's ID.
 */
export function useLoadedMembers(roomId: string | undefined): void {
  // The question is kept for good: it must not hold the room, and with that its client.
  const knownId = getClient()?.getRoom(roomId)?.roomId;
  useAnswer({
    queryKey: ["members", roomId],
    queryFn: knownId ? () => loadMembers(knownId) : skipToken,
    // The room knows whether it has them, and tells those who show them.
    staleTime: 0,
    notifyOnChangeProps: [],
  });
}

/** Tried again after a change of client, it is for the room of the next one. */
async function loadMembers(roomId: string): Promise<boolean> {
  const room = requireClient().getRoom(roomId);
  if (!room) throw new Error("The client doesn't know the room yet");
  return await room.loadMembersIfNeeded();
}

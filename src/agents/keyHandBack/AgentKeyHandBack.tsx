import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useHasSynced } from "../../app/client/useHasSynced.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { startKeyHandBack } from "./startKeyHandBack.ts";

/** Gives the user's agents their keys back when they ask, for as long as the user is signed in. Draws nothing. */
export function AgentKeyHandBack() {
  // Not from the kept copy: another device may have answered, and somebody may have come into the room.
  const synced = useHasSynced();
  const clientReady = useSessionStore((state) => state.clientReady);
  const agentIds = useMyAgentsStore(({ agents }) =>
    agents
      .map(({ userId }) => userId)
      .toSorted()
      .join(" "),
  );
  useEffect(() => {
    const client = synced && clientReady ? getClient() : undefined;
    return client && agentIds ? startKeyHandBack(client, new Set(agentIds.split(" "))) : undefined;
  }, [synced, clientReady, agentIds]);
  return null;
}

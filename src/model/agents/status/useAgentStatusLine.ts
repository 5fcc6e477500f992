import { useMemo, useSyncExternalStore } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import type { AgentStatus } from "./agentStatus.ts";
import { followAgentStatus } from "./followAgentStatus.ts";

const NOBODY = { subscribe: () => () => {}, read: () => null };

/** What an agent is doing in a room. Null while that isn't known, and for whoever isn't an agent. */
export function useAgentStatusLine(
  agentId: string | null | undefined,
  roomId: string | null | undefined,
  enabled = true,
): AgentStatus | null {
  const clientReady = useSessionStore((state) => state.clientReady);
  const client = enabled && clientReady ? getClient() : undefined;
  const { subscribe, read } = useMemo(
    () => (client && agentId && roomId ? followAgentStatus(client, agentId, roomId) : NOBODY),
    [client, agentId, roomId],
  );
  return useSyncExternalStore(subscribe, read);
}

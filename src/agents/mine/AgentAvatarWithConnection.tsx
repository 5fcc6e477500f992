/*
 * Draws an agent's avatar with a presence dot on it, from a connection that the caller has already
 * worked out.
 */
import { Avatar } from "../../app/ui/Avatar.tsx";
import { PresenceDot } from "../../app/ui/PresenceDot.tsx";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import type { AgentConnection } from "./useAgentConnection.ts";

interface AgentAvatarWithConnectionProps {
  agent: Pick<MyAgent, "userId" | "name" | "avatarUrl">;
  connection: AgentConnection;
  size: number;
}

export function AgentAvatarWithConnection({ agent, connection, size }: AgentAvatarWithConnectionProps) {
  // The dot's `online` has three values: null for "not-signed-in", true for "connected", false for
  // "offline". Passing false for the first would make it look like the last.
  const { kind, text } = connection;
  return (
    <span className="face">
      <Avatar size={size} src={agent.avatarUrl} alt={agent.name} fallbackText={agent.name} colorSeed={agent.userId} />
      <PresenceDot
        online={kind === "not-signed-in" ? null : kind === "connected"}
        size={size}
        label={text}
        testId="dot-agent-connection"
      />
    </span>
  );
}

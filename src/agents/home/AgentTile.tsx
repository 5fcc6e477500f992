/*
 * Draws one of the user's agents as a button that hands its user ID to the caller on a click. One
 * connection value, read by a hook from the agent's ID and its signed-in state, feeds the tooltip,
 * the data attribute, the avatar and the pill, so that these four agree. The pill shows just for
 * the kind "not-signed-in".
 */
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import { AgentAvatarWithConnection } from "../mine/AgentAvatarWithConnection.tsx";
import { useAgentConnection } from "../mine/useAgentConnection.ts";

/** Looked up once, not for each of many tiles. */
const SET_UP = translate("agents.setUp");

interface AgentTileProps {
  agent: MyAgent;
  onOpen(userId: string): void;
}

export function AgentTile({ agent, onOpen }: AgentTileProps) {
  const connection = useAgentConnection(agent.userId, agent.signedIn);
  return (
    <button
      type="button"
      className="agent-tile"
      title={connection.text}
      onClick={() => onOpen(agent.userId)}
      data-connection={connection.kind}
      data-testid={`agent-${agent.userId}`}
    >
      <AgentAvatarWithConnection agent={agent} connection={connection} size={56} />
      <span className="name line-clamp-3">{agent.name}</span>
      {connection.kind === "not-signed-in" && (
        <span className="pill" data-testid="pill-agent-set-up">
          {SET_UP}
        </span>
      )}
    </button>
  );
}

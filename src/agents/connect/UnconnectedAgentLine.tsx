/*
 * Turns what `useUnconnectedAgent` finds out about a room into a line of text with the agent's
 * name. The link to the agent's page is added just for the user who owns the agent, by comparing
 * the owner on record with the session's user.
 */
import { Link } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getAgentOwner } from "../../model/agents/agentMarks.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";
import { agentPath } from "../agentPaths.ts";
import { useUnconnectedAgent } from "./useUnconnectedAgent.ts";

/** Above a text box, while an agent won't ever read what is written there. Its owner can change that. */
export function UnconnectedAgentLine({ roomId }: { roomId: string }) {
  const agent = useUnconnectedAgent(roomId);
  const ownUserId = useSessionStore((state) => state.userId);
  // Also the case while the answer is still on its way, so the line doesn't flash up in chats
  // without such an agent.
  if (!agent) return null;
  const { userId, name } = agent;
  return (
    <p className="flex-none px-4 pt-2 text-center type-note wrap-anywhere text-dimmed" data-testid="unconnected-agent">
      {translate("agents.connection.cannotReadYet", { name: displayNameOrLocalpart(userId, name) })}{" "}
      {getAgentOwner(userId) === ownUserId && (
        <Link to={agentPath(userId)} className="text-accent">
          {translate("agents.agent.connectIt")}
        </Link>
      )}
    </p>
  );
}

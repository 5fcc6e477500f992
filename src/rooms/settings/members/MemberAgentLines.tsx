/*
 * Two small lines for a member's row: who owns an agent, and its status in the room. Each takes
 * its content from a hook and shows nothing when that has none, so a list can place both on a row
 * without checking first.
 */
import { AgentStatusLabel } from "../../../model/agents/status/AgentStatusLabel.tsx";
import { useAgentStatusLine } from "../../../model/agents/status/useAgentStatusLine.ts";
import { useAgentOwnerLabel } from "../../../model/agents/useAgentOwnerLabel.ts";
import { useIsAgent } from "../../../model/agents/useIsAgent.ts";

/** Whose agent a member is. */
export function MemberOwnerLine({ userId }: { userId: string }) {
  const label = useAgentOwnerLabel(userId);
  return (
    label && (
      <small className="cut" data-testid={`member-owner-${userId}`}>
        {label}
      </small>
    )
  );
}

interface MemberAgentStatusProps {
  userId: string;
  displayName: string;
  roomId: string;
}

/** What an agent is doing in this room. */
export function MemberAgentStatus({ userId, displayName, roomId }: MemberAgentStatusProps) {
  // useIsAgent's answer goes in as an argument instead of guarding the call, since hooks have to
  // run in the same order on each render.
  const status = useAgentStatusLine(userId, roomId, useIsAgent(userId, displayName));
  return status && <AgentStatusLabel status={status} className="type-note" />;
}

import { useIsAgent } from "../../../agents/identity/useIsAgent.ts";
import { useAgentOwnerLabel } from "../../../agents/identity/useAgentOwnerLabel.ts";
import { AgentStatusLabel } from "../../../agents/status/AgentStatusLabel.tsx";
import { useAgentStatusLine } from "../../../agents/status/useAgentStatusLine.ts";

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
  const status = useAgentStatusLine(userId, roomId, useIsAgent(userId, displayName));
  return status && <AgentStatusLabel status={status} className="type-note" />;
}

import { AgentBadge } from "../../app/ui/AgentBadge.tsx";
import { useIsAgent } from "./useIsAgent.ts";

interface IdentityBadgeProps {
  userId: string | null | undefined;
  displayName?: string | null;
  /** Only the icon. */
  compact?: boolean;
}

/** Marks an account as an agent's as soon as that is known; draws nothing for people. */
export function IdentityBadge({ userId, displayName, compact }: IdentityBadgeProps) {
  return <AgentBadge compact={compact} agent={useIsAgent(userId, displayName)} />;
}

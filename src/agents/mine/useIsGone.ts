import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getAgentOwner, useAgentMarksVersion } from "../../model/agents/agentMarks.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { useRoomMembers } from "../../model/people/useRoomMembers.ts";

/**
 * Tells who of a team is gone for good: a deleted agent stays in the team's record, but is neither in its room nor among
 * anybody's agents.
 */
export function useIsGone(roomId: string): (userId: string) => boolean {
  const me = useSessionStore((state) => state.userId);
  const mine = useMyAgentsStore((state) => state.agents);
  const mineKnown = useMyAgentsStore((state) => state.status === "ready");
  const members = useRoomMembers(roomId);
  useAgentMarksVersion();
  const allKnown = mineKnown && (getClient()?.getRoom(roomId)?.membersLoaded() ?? false);
  return (userId) => {
    if (!allKnown || [...mine, ...members].some((other) => other.userId === userId)) return false;
    // What is known of the user's own agents can be a day old.
    return [undefined, me].includes(getAgentOwner(userId));
  };
}

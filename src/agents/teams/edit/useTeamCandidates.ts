/*
 * Puts together the agents to pick from for a team: the user's own first, then the role holders
 * who are neither the user nor among those agents, so that nobody is listed twice.
 */
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { stripServerName } from "../../../app/ui/stripServerName.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import type { TeamRecord } from "../../../model/teams/teamRecord.ts";

/** Whom a team can have: the user's agents, and whoever else is in it already. */
export function useTeamCandidates(roomId: string, team: TeamRecord) {
  const me = useSessionStore((state) => state.userId);
  const mine = useMyAgentsStore((state) => state.agents);
  const members = useRoomMembers(roomId);
  const others = Object.keys(team.roles)
    .filter((userId) => userId !== me && !mine.some((agent) => agent.userId === userId))
    .map((userId) => {
      // A role holder may be missing from the member list; the ID without its server then serves
      // as the name.
      const name = members.find((member) => member.userId === userId)?.name ?? stripServerName(userId);
      // The connection of somebody else's agent isn't looked up here, so it counts as signed in.
      return { userId, name, signedIn: true };
    });
  return [...mine, ...others];
}

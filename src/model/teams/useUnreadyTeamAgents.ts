import { useEffect, useMemo } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useMyAgentsStore } from "../agents/myAgentsStore.ts";
import { useTeamsILead } from "./useTeams.ts";

/** The user's agents that a team of theirs waits for: they haven't been signed in anywhere yet. */
export function useUnreadyTeamAgents(): ReadonlySet<string> {
  const clientReady = useSessionStore((state) => state.clientReady);
  const agents = useMyAgentsStore((state) => state.agents);
  const teams = useTeamsILead();
  useEffect(() => {
    if (clientReady) void useMyAgentsStore.getState().load();
  }, [clientReady]);
  return useMemo(() => {
    const members = new Set(teams.flatMap(({ team }) => Object.keys(team.roles)));
    return new Set(
      agents.filter(({ signedIn, userId }) => !signedIn && members.has(userId)).map(({ userId }) => userId),
    );
  }, [agents, teams]);
}

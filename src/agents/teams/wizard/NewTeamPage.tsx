import { useState } from "react";
import { Navigate, useSearchParams } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { useHasSynced } from "../../../app/client/useHasSynced.ts";
import { PageSpinner } from "../../../app/ui/settings/PageSpinner.tsx";
import { stripServerName } from "../../../app/ui/stripServerName.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { useRoomTeam } from "../../../model/teams/useTeams.ts";
import { teamPath } from "../../agentPaths.ts";
import { type MadeTeam, madeTeamFromState } from "./createTeam.ts";
import { TeamWizard } from "./TeamWizard.tsx";

/** Makes a team, or goes on with one whose set-up was left. */
export function NewTeamPage() {
  // As it was opened: a team that is made here gets into the address, and its wizard goes on.
  const [roomId] = useState(useSearchParams()[0].get("team"));
  return roomId ? <ContinuedTeam roomId={roomId} /> : <TeamWizard exit="/agents" />;
}

function ContinuedTeam({ roomId }: { roomId: string }) {
  const hasSynced = useHasSynced();
  const team = useRoomTeam(roomId);
  const agentsKnown = useMyAgentsStore(({ status }) => status !== "idle" && status !== "loading");
  const [continued, setContinued] = useState<MadeTeam>();
  const teamPage = teamPath(roomId);

  // As it is now: the end of the set-up, which this wizard brings, doesn't end the wizard.
  if (continued) return <TeamWizard key="continued" continued={continued} exit={teamPage} />;
  if (!hasSynced || team === undefined) return <PageSpinner />;
  if (!team) return <TeamWizard exit={teamPage} />;
  if (!team.setup || team.roles[getClient()?.getUserId() ?? ""] !== "lead") return <Navigate to={teamPage} replace />;
  if (agentsKnown) setContinued(madeTeamFromState(roomId, team, (userId) => agentName(roomId, userId)));
  return <PageSpinner />;
}

function agentName(roomId: string, userId: string): string {
  const own = useMyAgentsStore.getState().agents.find((agent) => agent.userId === userId);
  return own?.name ?? getClient()?.getRoom(roomId)?.getMember(userId)?.name ?? stripServerName(userId);
}

/*
 * Decides what the edit route shows for a room: the form, a spinner, a notice for those who can't
 * edit the team, or the connecting of agents after a save that made some. The made agents are the
 * one state held here; a save that made none goes straight back to the team.
 */
import { useState } from "react";
import { useParams } from "react-router";
import { Network } from "lucide-react";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { PageSpinner } from "../../../app/ui/settings/PageSpinner.tsx";
import { canEditTeam, useRoomTeam } from "../../../model/teams/useTeams.ts";
import { translate } from "../../../text/translate.ts";
import type { TeamAgent } from "../cards/makeTeamAgent.ts";
import { useBackToTeam } from "../page/useBackToTeam.ts";
import { ConnectNewAgents } from "./ConnectNewAgents.tsx";
import { EditTeamForm } from "./EditTeamForm.tsx";
import { EditTeamFrame } from "./EditTeamFrame.tsx";

/** Where a team's lead changes its name, its goal and its members. */
export function EditTeamPage() {
  const { roomId = "" } = useParams();
  // The key mounts a new screen for another room, so agents made for one team never show under the
  // next.
  return <EditScreen key={roomId} roomId={roomId} />;
}

function EditScreen({ roomId }: { roomId: string }) {
  const back = useBackToTeam(roomId);
  const team = useRoomTeam(roomId);
  const [made, setMade] = useState<TeamAgent[]>([]);

  // Comes before the checks of the team, so that a later change to the record can't take this step
  // away.
  if (made.length > 0) return <ConnectNewAgents roomId={roomId} agents={made} onDone={back} />;
  // Null means there is no team to edit, while undefined passes on to the spinner below.
  if (team === null || (team && !canEditTeam(roomId, team))) {
    return (
      <EditTeamFrame onBack={back}>
        <EmptyState
          icon={Network}
          title={translate("agents.editTeam.notLead.title")}
          description={translate("agents.editTeam.notLead.body")}
        />
      </EditTeamFrame>
    );
  }
  if (!team) {
    return (
      <EditTeamFrame onBack={back} save={{ disabled: true }}>
        <PageSpinner />
      </EditTeamFrame>
    );
  }
  return (
    <EditTeamForm
      roomId={roomId}
      team={team}
      onBack={back}
      onSaved={(agents) => (agents.length > 0 ? setMade(agents) : back())}
    />
  );
}

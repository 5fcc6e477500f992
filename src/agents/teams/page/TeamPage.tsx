/*
 * Finds the team that the address names and picks which of its pages to show. As long as the team
 * is undefined there is a spinner; null means that there is none, which ends in a note or, for a
 * tab that comes back, in the list of agents. With a team and its room, PageOfTeam reads the view
 * from the query and shows the common rules, the team's own rules or the overview.
 */
import type { Room } from "matrix-js-sdk";
import { Network } from "lucide-react";
import { Navigate, useLocation, useNavigate, useParams, useSearchParams } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { PageSpinner } from "../../../app/ui/settings/PageSpinner.tsx";
import { isRecord } from "../../../app/values/isRecord.ts";
import { ROOM_RULES_EVENT_TYPE } from "../../../model/messages/systemLineTypes.ts";
import { makeRoomRulesContent } from "../../../model/teams/roomRules.ts";
import type { TeamRecord } from "../../../model/teams/teamRecord.ts";
import { useRoomTeam } from "../../../model/teams/useTeams.ts";
import { AgentRulesPage } from "../../../rooms/settings/admin/AgentRulesPage.tsx";
import { useRoomRights, useStateText } from "../../../rooms/settings/roomState.ts";
import { translate } from "../../../text/translate.ts";
import { teamPath } from "../../agentPaths.ts";
import { TeamOverview } from "./TeamOverview.tsx";
import { TeamRulesPage } from "./TeamRulesPage.tsx";
import { fromTeam, useBackToTeam } from "./useBackToTeam.ts";

/** One team: what it is for, how it works and who is in it. */
export function TeamPage() {
  const { roomId = "" } = useParams();
  const { state } = useLocation();
  const navigate = useNavigate();
  const team = useRoomTeam(roomId);
  const room = getClient()?.getRoom(roomId);
  // Both are needed: a team whose room the client doesn't have yet gets the spinner below. The key
  // mounts the page anew for another room, so no state is carried from one team to the next.
  if (team && room) return <PageOfTeam key={roomId} room={room} team={team} />;
  // A team that was left since the tab last showed it.
  if (team === null && isRecord(state) && state.comesBack) return <Navigate to="/agents" replace />;
  return (
    <AgentsPageFrame
      title={translate("agents.team.title")}
      wideTitle=""
      back={translate("agents.title")}
      onBack={() => void navigate("/agents")}
    >
      {team === null ? (
        <EmptyState
          icon={Network}
          title={translate("agents.team.notFound.title")}
          description={translate("agents.team.notFound.body")}
        />
      ) : (
        <PageSpinner />
      )}
    </AgentsPageFrame>
  );
}

/** The rules have pages of their own, which the address names, so that the way back leads out of them. */
function PageOfTeam({ room, team }: { room: Room; team: TeamRecord }) {
  const navigate = useNavigate();
  // Anything but "rules" and "own", a missing value included, ends at the overview.
  const view = useSearchParams()[0].get("view");
  // Serves both rules pages. It steps back in the history only if the overview led here; an
  // address that was opened directly is replaced with that of the team.
  const back = useBackToTeam(room.roomId);
  const { mayChange } = useRoomRights(room);
  const storedRules = useStateText(room, ROOM_RULES_EVENT_TYPE, "text");
  // The overview and the editor both get this text, as makeRoomRulesContent returns it and not as
  // it was stored.
  const ownRules = makeRoomRulesContent(storedRules.text).text;

  if (view === "rules") return <TeamRulesPage room={room} team={team} onBack={back} />;
  if (view === "own") {
    return (
      <AgentRulesPage
        room={room}
        rules={ownRules}
        mayChange={mayChange(ROOM_RULES_EVENT_TYPE)}
        title={translate("agents.ownRulesTitle")}
        intro={translate("agents.team.ownRulesIntro")}
        readOnlyNote={translate("agents.team.ownRulesReadOnly")}
        narrow
        onBack={back}
        onSaved={(saved) => {
          // The saved text is handed to storedRules before the page is left. PageOfTeam stays
          // mounted on the way back, so the overview draws its line from the same storedRules.
          storedRules.showSaved(saved);
          back();
        }}
      />
    );
  }
  return (
    <TeamOverview
      room={room}
      team={team}
      ownRules={ownRules}
      onOpenRules={(rules) => void navigate(`${teamPath(room.roomId)}?view=${rules}`, fromTeam(room.roomId))}
    />
  );
}

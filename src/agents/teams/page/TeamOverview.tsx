/*
 * Draws the main page of a team from its room and its record: the head, the set-up card, the way
 * to the chat, the rules and the members. Members who are gone are filtered out once, and that
 * shorter list feeds the set-up progress, the number in the caption and the rows, so that the
 * three agree. Rules are opened through the parent, the other pages by navigating from here.
 */
import type { Room } from "matrix-js-sdk";
import { useNavigate } from "react-router";
import { useHasSynced } from "../../../app/client/useHasSynced.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { CardGroup, SectionCaption, SettingsRow } from "../../../app/ui/settings/SettingsRow.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import type { TeamRecord } from "../../../model/teams/teamRecord.ts";
import { canEditTeam } from "../../../model/teams/useTeams.ts";
import { translate } from "../../../text/translate.ts";
import { teamPath, teamSetupPath } from "../../agentPaths.ts";
import { useIsGone } from "../../mine/useIsGone.ts";
import { FinishSetupCard } from "./FinishSetupCard.tsx";
import { summarizeRules } from "./summarizeRules.ts";
import { TeamMemberRows } from "./TeamMemberRows.tsx";
import { fromTeam } from "./useBackToTeam.ts";

interface TeamOverviewProps {
  room: Room;
  team: TeamRecord;
  /** Empty when there are none. */
  ownRules: string;
  /**
   * The value goes into the address as the view, so it must be one that TeamPage compares with.
   */
  onOpenRules(rules: "rules" | "own"): void;
}

export function TeamOverview({ room, team, ownRules, onOpenRules }: TeamOverviewProps) {
  const navigate = useNavigate();
  const phone = useIsMobileLayout();
  // Until then, a set-up that was finished on another device still looks pending.
  const hasSynced = useHasSynced();
  const { roomId } = room;
  const isGone = useIsGone(roomId);
  // The record itself isn't changed; only this page leaves out the roles of those who are gone.
  // With a lead and two agents, one of them gone, the caption counts 2 members and the set-up card
  // 1 agent.
  const roles = Object.entries(team.roles).filter(([userId]) => !isGone(userId));
  const editLabel = translate("agents.team.edit");
  // Undefined without the right to edit, which hides both edit buttons at once: the one in the
  // frame and the one in the head, which a phone doesn't show anyway. The fromTeam state goes
  // along because useBackToTeam looks for it to tell whether a step back in the history leads to
  // this page.
  const edit = canEditTeam(roomId, team)
    ? () => void navigate(`${teamPath(roomId)}/edit`, fromTeam(roomId))
    : undefined;
  // The chat button is secondary as long as the record has a set-up, even before the first sync,
  // when the card for it is still held back. The sub line of the own rules needs || and not ??,
  // because summarizeRules gives an empty string when nothing is left to show.
  return (
    <AgentsPageFrame
      title={translate("agents.team.title")}
      wideTitle=""
      back={translate("agents.title")}
      onBack={() => void navigate("/agents")}
      trailing={
        edit && (
          <button type="button" className="text-button" onClick={edit}>
            {editLabel}
          </button>
        )
      }
    >
      <div className="team-head">
        <Avatar src={room.getMxcAvatarUrl()} alt="" size={56} fallbackText={team.name} colorSeed={roomId} />
        <div>
          <h1>{team.name}</h1>
          <span className="badge">{translate("agents.team.badge")}</span>
          {team.goal && <p>{team.goal}</p>}
        </div>
        {!phone && edit && (
          <ActionButton className="-mr-3.5" onClick={edit}>
            {editLabel}
          </ActionButton>
        )}
      </div>

      {team.setup && hasSynced && (
        <FinishSetupCard
          roomId={roomId}
          agents={roles.filter(([, role]) => role !== "lead").map(([userId]) => userId)}
          onContinue={() => void navigate(teamSetupPath(roomId))}
        />
      )}
      <SettingsButton tone={team.setup ? "secondary" : "primary"} onClick={() => void navigate(chatPath(roomId))}>
        {translate("agents.team.openChat")}
      </SettingsButton>

      <SectionCaption>{translate("agents.team.howItWorks")}</SectionCaption>
      <CardGroup>
        <SettingsRow
          label={translate("agents.team.rules")}
          sub={translate("agents.team.rulesSub")}
          onClick={() => onOpenRules("rules")}
        />
        <SettingsRow
          label={translate("agents.ownRulesTitle")}
          sub={<span className="cut block">{summarizeRules(ownRules) || translate("agents.team.ownRulesNone")}</span>}
          onClick={() => onOpenRules("own")}
        />
      </CardGroup>

      <SectionCaption>{translate("agents.team.members", { total: roles.length })}</SectionCaption>
      <TeamMemberRows roomId={roomId} roles={roles} />
    </AgentsPageFrame>
  );
}

/*
 * Shows the common team rules in a text box that can't be edited. The lines come from
 * teamRuleLines, which the agents' brief uses too, so that a change of wording reaches both.
 */
import type { Room } from "matrix-js-sdk";
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { stripServerName } from "../../../app/ui/stripServerName.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import type { TeamRecord } from "../../../model/teams/teamRecord.ts";
import { translate } from "../../../text/translate.ts";
import { teamRuleLines } from "../ruleTexts.ts";

interface TeamRulesPageProps {
  room: Room;
  team: TeamRecord;
  onBack(): void;
}

/** The rules that every team follows, as its lead gets them. */
export function TeamRulesPage({ room, team, onBack }: TeamRulesPageProps) {
  const members = useRoomMembers(room.roomId);
  // Somebody missing from the member list goes by the ID without its server, so a rule doesn't end
  // up with an undefined name.
  const nameOf = (userId: string) =>
    members.find((member) => member.userId === userId)?.name ?? stripServerName(userId);
  // The rules are worded for the user's own role: a lead finds only the lead named in the fourth
  // one, without a request to whoever builds or tests. The numbers are added here, as the lines
  // come without them.
  const rules = teamRuleLines(team, room.myUserId, nameOf).map((rule, index) => `${index + 1}. ${rule}`);
  const title = translate("agents.team.rules");
  return (
    <AgentsPageFrame title={title} back={translate("agents.team.title")} onBack={onBack}>
      <div className="stacked">
        <p className="hint">{translate("agents.team.rulesIntro")}</p>
        <textarea
          className="text-box field-sizing-content"
          rows={16}
          readOnly
          aria-label={title}
          value={rules.join("\n\n")}
        />
      </div>
    </AgentsPageFrame>
  );
}

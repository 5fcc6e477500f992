/*
 * Draws the button that starts a new team, with three drawn faces for roles nobody fills yet and
 * the translated names of the roles in one line. What a click does is up to the caller.
 */
import { TEAM_ROLES } from "../../model/teams/teamRoles.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import { RoleFace } from "./RoleFace.tsx";

/**
 * RoleFace takes just 0, 1 or 2. Without "as const" these would be plain numbers, and the card
 * wouldn't compile.
 */
const START_TEAM_FACES = [0, 1, 2] as const;

export function StartTeamCard({ onOpen }: { onOpen(): void }) {
  return (
    <button type="button" className="team-card start" onClick={onOpen} data-testid="button-start-team">
      <span className="name">{translate("agents.startTeam")}</span>
      <span className="goal">{translate("agents.startTeamHint")}</span>
      <span className="members">
        <span className="faces">
          {START_TEAM_FACES.map((face) => (
            <RoleFace key={face} face={face} />
          ))}
        </span>
        <span className="cut">{joinNames(TEAM_ROLES.map((role) => translate(`agents.roles.${role}`)))}</span>
      </span>
    </button>
  );
}

/*
 * Draws the fields for a team's name and goal on two unsaved texts that the caller owns, with the
 * note on values saved meanwhile below each.
 */
import { LabeledInput } from "../../../app/ui/settings/LabeledInput.tsx";
import { LabeledTextArea } from "../../../app/ui/settings/LabeledTextArea.tsx";
import { TEAM_GOAL_MAX_CHARS, TEAM_NAME_MAX_CHARS } from "../../../model/teams/teamRecord.ts";
import { SavedMeanwhile } from "../../../model/unsent/SavedMeanwhile.tsx";
import type { UnsavedText } from "../../../model/unsent/useUnsavedText.ts";
import { translate } from "../../../text/translate.ts";

/**
 * Keeps no copy of the texts: the form reads the same drafts to check and save them, and default
 * agent names follow the team name as it is typed.
 */
export function TeamNameAndGoal({ name, goal }: { name: UnsavedText; goal: UnsavedText }) {
  return (
    <>
      <LabeledInput
        id="team-name"
        label={translate("agents.newTeam.name")}
        value={name.text}
        onChange={name.write}
        max={TEAM_NAME_MAX_CHARS}
        autoComplete="off"
      />
      <SavedMeanwhile draft={name} />
      <LabeledTextArea
        label={translate("agents.newTeam.goal")}
        value={goal.text}
        onChange={goal.write}
        max={TEAM_GOAL_MAX_CHARS}
      />
      <SavedMeanwhile draft={goal} />
    </>
  );
}

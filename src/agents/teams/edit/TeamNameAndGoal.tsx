import { LabeledInput } from "../../../app/ui/settings/LabeledInput.tsx";
import { LabeledTextArea } from "../../../app/ui/settings/LabeledTextArea.tsx";
import { TEAM_GOAL_MAX_CHARS, TEAM_NAME_MAX_CHARS } from "../../../model/teams/teamRecord.ts";
import { translate } from "../../../text/translate.ts";

interface TeamNameAndGoalProps {
  name: string;
  goal: string;
  onName(name: string): void;
  onGoal(goal: string): void;
}

export function TeamNameAndGoal({ name, goal, onName, onGoal }: TeamNameAndGoalProps) {
  return (
    <>
      <LabeledInput
        id="team-name"
        label={translate("agents.newTeam.name")}
        value={name}
        onChange={onName}
        maxLength={TEAM_NAME_MAX_CHARS}
        autoComplete="off"
      />
      <LabeledTextArea
        label={translate("agents.newTeam.goal")}
        value={goal}
        onChange={onGoal}
        maxLength={TEAM_GOAL_MAX_CHARS}
      />
    </>
  );
}

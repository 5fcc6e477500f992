import { LabeledInput } from "../../../app/ui/settings/LabeledInput.tsx";
import { translate } from "../../../text/translate.ts";
import { TEAM_GOAL_MAX_CHARS, TEAM_NAME_MAX_CHARS } from "../record/teamRecord.ts";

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
      <label className="labelled">
        {translate("agents.newTeam.goal")}
        <textarea
          className="text-box field-sizing-content min-h-[calc(3lh+22px)]"
          rows={3}
          value={goal}
          onChange={(event) => onGoal(event.target.value)}
          maxLength={TEAM_GOAL_MAX_CHARS}
        />
      </label>
    </>
  );
}

import { useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { MarkdownView } from "../../../messages/html/MarkdownView.tsx";
import { translate } from "../../../text/translate.ts";
import { AutoGrowTextarea } from "../AutoGrowTextarea.tsx";
import { buildGoalDescriptionContent } from "../content/buildGoalContent.ts";
import type { GoalRecord } from "../content/goalRecord.ts";
import { GOAL_DESCRIPTION_MAX_CHARS } from "../content/goalText.ts";
import { TooLongNote } from "../TooLongNote.tsx";
import { GoalSection } from "./GoalSection.tsx";
import { useMemberOrYou } from "./useMemberOrYou.ts";
import type { ChangeGoal } from "./useGoalChange.ts";

interface DescriptionSectionProps {
  roomId: string;
  goal: GoalRecord;
  mayEdit: boolean;
  busy: boolean;
  change: ChangeGoal;
}

export function DescriptionSection({ roomId, goal, mayEdit, busy, change }: DescriptionSectionProps) {
  const [draft, setDraft] = useState<string>();
  const creator = useMemberOrYou(roomId, goal.creator);
  const title = translate("goals.page.description");
  const stop = () => setDraft(undefined);

  if (draft !== undefined) {
    const { length } = draft.trim();
    return (
      <GoalSection title={title}>
        <AutoGrowTextarea
          autoFocus
          aria-label={title}
          value={draft}
          onChange={(event) => setDraft(event.target.value)}
          data-testid="input-description"
        />
        <TooLongNote length={length} max={GOAL_DESCRIPTION_MAX_CHARS} />
        <div className="buttons">
          <ActionButton onClick={stop}>{translate("goals.cancel")}</ActionButton>
          <ActionButton
            tone="primary"
            busy={busy}
            disabled={length > GOAL_DESCRIPTION_MAX_CHARS}
            onClick={() => change(buildGoalDescriptionContent(draft), stop)}
            data-testid="button-save-description"
          >
            {translate("goals.save")}
          </ActionButton>
        </div>
      </GoalSection>
    );
  }
  return (
    <GoalSection
      title={title}
      action={
        mayEdit && (
          <button type="button" onClick={() => setDraft(goal.description)} data-testid="button-edit-description">
            {translate("goals.edit")}
          </button>
        )
      }
    >
      <div className="box" data-testid="goal-description">
        {goal.description ? (
          <MarkdownView text={goal.description} />
        ) : (
          <p className="faint">{translate("goals.page.noDescription")}</p>
        )}
        <small>{creator}</small>
      </div>
    </GoalSection>
  );
}

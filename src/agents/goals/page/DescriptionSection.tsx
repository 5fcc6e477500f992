/*
 * Shows a goal's description, or an editor in its place while there is an unsaved text.
 * `useUnsavedText` holds that text and so decides which of the two appears: `write` with a string
 * opens or updates the editor, and `write(undefined)` leaves it. Saving goes out through the
 * `change` of the host, and is blocked while the text is too long or another saved text,
 * `draft.other`, is still to be settled.
 */
import { MarkdownView } from "../../../app/markup/MarkdownView.tsx";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { AutoGrowTextarea } from "../../../app/ui/AutoGrowTextarea.tsx";
import { TooLongNote } from "../../../app/ui/TooLongNote.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { buildGoalDescriptionContent } from "../../../model/goals/buildGoalContent.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { GOAL_DESCRIPTION_MAX_CHARS } from "../../../model/goals/goalText.ts";
import { SavedMeanwhile } from "../../../model/unsent/SavedMeanwhile.tsx";
import { useUnsavedText } from "../../../model/unsent/useUnsavedText.ts";
import { translate } from "../../../text/translate.ts";
import { GoalSection } from "./GoalSection.tsx";
import type { ChangeGoal } from "./useGoalChange.ts";
import { useMemberOrYou } from "./useMemberOrYou.ts";

interface DescriptionSectionProps {
  roomId: string;
  goal: GoalRecord;
  /**
   * Decides whether the edit button shows; `GoalPage` sets it for the goal's creator.
   */
  mayEdit: boolean;
  busy: boolean;
  /**
   * Saving hands it the new content, what `beginSave` returned at the click, and a check that
   * compares a goal's description with the draft through `mayReplace`.
   */
  change: ChangeGoal;
}

export function DescriptionSection({ roomId, goal, mayEdit, busy, change }: DescriptionSectionProps) {
  // `UnsavedTexts` looks the draft up by the same key, root id, blank and "description", once the
  // goal is deleted. Change the key in both places, or the user's text is no longer found there.
  const draft = useUnsavedText(goal.description, `${goal.rootId} description`);
  const { writing, write } = draft;
  // Only the reading view shows the creator, but the hook has to run before the early return
  // below.
  const creator = useMemberOrYou(roomId, goal.creator);
  const title = translate("goals.page.description");

  // This tests the object, not its text, so emptying the field doesn't close the editor.
  if (writing) {
    // A `found` text was left over from before, so its editor doesn't take the focus when the page
    // opens.
    const { text, found } = writing;
    return (
      <GoalSection title={title}>
        <AutoGrowTextarea
          autoFocus={!found}
          aria-label={title}
          value={text}
          onChange={(event) => write(event.target.value)}
          data-testid="input-description"
        />
        <TooLongNote text={text} max={GOAL_DESCRIPTION_MAX_CHARS} />
        <SavedMeanwhile draft={draft} />
        <div className="buttons">
          <ActionButton disabled={busy} onClick={() => write(undefined)}>
            {translate("goals.cancel")}
          </ActionButton>
          <ActionButton
            tone="primary"
            busy={busy}
            disabled={isTooLong(text, GOAL_DESCRIPTION_MAX_CHARS) || draft.other !== undefined}
            onClick={() =>
              change(buildGoalDescriptionContent(text), draft.beginSave(text), (now) =>
                draft.mayReplace(now.description),
              )
            }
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
          <button type="button" onClick={() => write(goal.description)} data-testid="button-edit-description">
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

/*
 * Lets the user pick a goal's status and add a note, and sends both as one change to the goal. The
 * form is a draft kept by the goal's root, so choices and text are read from there rather than
 * from component state. Saving goes from submit through attempt to save, which sends and then
 * closes the sheet.
 */
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { ChoiceCards } from "../../../app/ui/ChoiceCards.tsx";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { LabeledTextBox } from "../../../app/ui/settings/LabeledTextBox.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { buildGoalStatusContent } from "../../../model/goals/buildGoalContent.ts";
import { GOAL_STATUSES, type GoalStatus } from "../../../model/goals/goalContent.ts";
import { GOAL_STATUS_NOTE_MAX_CHARS } from "../../../model/goals/goalText.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../../text/translate.ts";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { sendGoalChange } from "../sendGoalChange.ts";

interface StatusChange {
  picked?: GoalStatus;
  note: string;
  /**
   * Kept with the draft, so that another try after a failure hands sendGoalChange the same map.
   */
  tries: EarlierTries;
}

/** By the goal's root. */
const statusChanges = createFormDrafts<StatusChange>("goal status");

interface GoalStatusSheetProps {
  roomId: string;
  rootId: string;
  status: GoalStatus;
  onClose: () => void;
}

export function GoalStatusSheet({ roomId, rootId, status, onClose }: GoalStatusSheetProps) {
  // Only a note with more than white space makes the form count as filled; a picked status alone
  // doesn't.
  const { form, filled, change, discard, send } = useFormDraft(
    statusChanges,
    rootId,
    () => ({ note: "", tries: new Map() }),
    ({ note }) => Boolean(note.trim()),
  );
  const { picked, note, tries } = form;
  const { busy, error, attempt } = useAttempt("[goals] Failed to set the status:");
  const title = translate("goals.statusSheet.title");
  // Who only adds a note doesn't undo what was set on another device meanwhile.
  const chosen = picked ?? status;

  async function save(): Promise<void> {
    // If sending fails, the await throws and onClose isn't reached, so the sheet stays open with
    // the error.
    await send(() => sendGoalChange(roomId, rootId, buildGoalStatusContent(chosen, note), tries));
    onClose();
  }

  const submit = () => void attempt(save, translate("goals.statusSheet.failed"));

  // Saving needs a different status or a note: the current status with a note of blanks is
  // disabled, the same status with "Waiting for Ann" is not. Picking another status and then the
  // current one again disables it once more. A note that is too long blocks saving in either case.
  return (
    <FormSheet
      title={title}
      busy={busy}
      filled={filled}
      error={error}
      cancel={translate("goals.cancel")}
      submit={{
        label: translate("goals.save"),
        disabled: (chosen === status && !filled) || isTooLong(note, GOAL_STATUS_NOTE_MAX_CHARS),
        testId: "button-save-goal-status",
      }}
      onSubmit={submit}
      onClose={() => {
        // Dismissing the form gives the draft up before the parent unmounts the sheet.
        discard();
        onClose();
      }}
      testId="goal-status-sheet"
    >
      <ChoiceCards
        name="goal-status"
        label={title}
        values={GOAL_STATUSES}
        chosen={chosen}
        onChoose={(picked) => change({ picked })}
        renderChoice={(each) => <GoalStatusPill status={each} />}
        testId="option-goal-status"
      />
      <LabeledTextBox
        label={translate("goals.statusSheet.note")}
        max={GOAL_STATUS_NOTE_MAX_CHARS}
        placeholder={translate("goals.statusSheet.notePlaceholder")}
        value={note}
        onChange={(note) => change({ note })}
        testId="input-goal-status-note"
      />
    </FormSheet>
  );
}

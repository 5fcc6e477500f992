import { useState } from "react";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { ChoiceCards } from "../../../app/ui/ChoiceCards.tsx";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { LabeledTextBox } from "../../../app/ui/settings/LabeledTextBox.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { buildGoalStatusContent } from "../../../model/goals/buildGoalContent.ts";
import { GOAL_STATUSES, type GoalStatus } from "../../../model/goals/goalContent.ts";
import { GOAL_STATUS_NOTE_MAX_CHARS } from "../../../model/goals/goalText.ts";
import { translate } from "../../../text/translate.ts";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { sendGoalChange } from "../sendGoalChange.ts";

interface GoalStatusSheetProps {
  roomId: string;
  rootId: string;
  status: GoalStatus;
  onClose: () => void;
}

export function GoalStatusSheet({ roomId, rootId, status, onClose }: GoalStatusSheetProps) {
  const [tries] = useState<EarlierTries>(() => new Map());
  const [picked, setPicked] = useState<GoalStatus>();
  const [note, setNote] = useState("");
  const { busy, error, attempt } = useAttempt("[goals] Failed to set the status:");
  const title = translate("goals.statusSheet.title");
  // Who only adds a note doesn't undo what was set on another device meanwhile.
  const chosen = picked ?? status;

  async function save(): Promise<void> {
    await sendGoalChange(roomId, rootId, buildGoalStatusContent(chosen, note), tries);
    onClose();
  }

  const submit = () => void attempt(save, translate("goals.statusSheet.failed"));

  return (
    <FormSheet
      title={title}
      busy={busy}
      filled={Boolean(note.trim())}
      error={error}
      cancel={translate("goals.cancel")}
      submit={{
        label: translate("goals.save"),
        disabled: chosen === status && !note.trim(),
        testId: "button-save-goal-status",
      }}
      onSubmit={submit}
      onClose={onClose}
      testId="goal-status-sheet"
    >
      <ChoiceCards
        name="goal-status"
        label={title}
        values={GOAL_STATUSES}
        chosen={chosen}
        onChoose={setPicked}
        renderChoice={(each) => <GoalStatusPill status={each} />}
        testId="option-goal-status"
      />
      <LabeledTextBox
        label={translate("goals.statusSheet.note")}
        maxLength={GOAL_STATUS_NOTE_MAX_CHARS}
        placeholder={translate("goals.statusSheet.notePlaceholder")}
        value={note}
        onChange={setNote}
        testId="input-goal-status-note"
      />
    </FormSheet>
  );
}

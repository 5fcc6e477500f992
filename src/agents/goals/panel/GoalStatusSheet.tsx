import { type SubmitEvent, useState } from "react";
import { requireClient } from "../../../app/client/requireClient.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { translate } from "../../../text/translate.ts";
import { buildGoalStatusContent } from "../content/buildGoalContent.ts";
import { GOAL_STATUSES, type GoalStatus } from "../content/goalContent.ts";
import { GOAL_STATUS_NOTE_MAX_CHARS } from "../content/goalText.ts";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { sendGoalChange } from "../sendGoalChange.ts";

interface GoalStatusSheetProps {
  roomId: string;
  rootId: string;
  status: GoalStatus;
  onClose: () => void;
}

export function GoalStatusSheet({ roomId, rootId, status, onClose }: GoalStatusSheetProps) {
  // A change that fails goes out later all the same: saving it again must not send a second one.
  const [scope] = useState(() => `${Date.now()}-${Math.random()}`);
  const [chosen, setChosen] = useState(status);
  const [note, setNote] = useState("");
  const { busy, error, attempt } = useAttempt("[goals] Failed to set the status:");
  const title = translate("goals.statusSheet.title");

  async function save(): Promise<void> {
    await sendGoalChange(requireClient(), roomId, rootId, buildGoalStatusContent(chosen, note), scope);
    onClose();
  }

  function submit(event: SubmitEvent): void {
    event.preventDefault();
    void attempt(save, translate("goals.statusSheet.failed"));
  }

  return (
    <Overlay open onClose={() => busy || onClose()} title={title} visibleTitle>
      <form className="dialog stacked" onSubmit={submit} data-testid="goal-status-sheet">
        <OverlayTitle>{title}</OverlayTitle>
        <div className="card-group" role="radiogroup" aria-label={title}>
          {GOAL_STATUSES.map((each) => (
            <label key={each} className="settings-row cursor-pointer" data-testid={`option-goal-status-${each}`}>
              <input
                type="radio"
                name="goal-status"
                className="tick"
                checked={each === chosen}
                onChange={() => setChosen(each)}
              />
              <GoalStatusPill status={each} />
            </label>
          ))}
        </div>
        <label className="labelled">
          {translate("goals.statusSheet.note")}
          <input
            className="text-box"
            maxLength={GOAL_STATUS_NOTE_MAX_CHARS}
            placeholder={translate("goals.statusSheet.notePlaceholder")}
            value={note}
            onChange={(event) => setNote(event.target.value)}
            data-testid="input-goal-status-note"
          />
        </label>
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          <ActionButton disabled={busy} onClick={onClose}>
            {translate("goals.cancel")}
          </ActionButton>
          <ActionButton
            type="submit"
            tone="primary"
            busy={busy}
            disabled={chosen === status && !note.trim()}
            data-testid="button-save-goal-status"
          >
            {translate("goals.save")}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}

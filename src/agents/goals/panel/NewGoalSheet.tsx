import { type SubmitEvent, useState } from "react";
import { requireClient } from "../../../app/client/requireClient.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { EarlierTries } from "../../../chat/sending/sendMessageOnce.ts";
import { translate } from "../../../text/translate.ts";
import { AutoGrowTextarea } from "../AutoGrowTextarea.tsx";
import { GOAL_DESCRIPTION_MAX_CHARS, GOAL_TITLE_MAX_CHARS } from "../content/goalText.ts";
import { startGoal } from "../handOff/startGoal.ts";
import { TooLongNote } from "../TooLongNote.tsx";
import { useGoalKeeperChoices } from "./useGoalKeeperChoices.ts";

interface NewGoalSheetProps {
  roomId: string;
  onClose: () => void;
  onStarted?: (rootId: string) => void;
}

export function NewGoalSheet({ roomId, onClose, onStarted }: NewGoalSheetProps) {
  const [title, setTitle] = useState("");
  const [description, setDescription] = useState("");
  const [tries] = useState<EarlierTries>(() => new Map());
  const [picked, setPicked] = useState<string>();
  const { choices, preferred } = useGoalKeeperChoices(roomId);
  const { busy, error, attempt } = useAttempt("[goals] Failed to start a goal:");
  const keeperId = picked ?? preferred;
  const heading = translate("goals.new.title");
  const { length } = description.trim();

  async function start(): Promise<void> {
    const keeper = choices.find(({ userId }) => userId === keeperId) ?? choices[0];
    if (!keeper) throw new Error("There is nobody to keep its Brief");
    const goal = { title, description, keeper: { userId: keeper.userId, name: keeper.name } };
    const { rootId } = await startGoal(requireClient(), roomId, goal, tries);
    onStarted?.(rootId);
    onClose();
  }

  function submit(event: SubmitEvent): void {
    event.preventDefault();
    void attempt(start, translate("goals.new.failed"));
  }

  return (
    <Overlay open onClose={() => busy || onClose()} title={heading} visibleTitle>
      <form className="dialog stacked" onSubmit={submit} data-testid="new-goal-sheet">
        <OverlayTitle>{heading}</OverlayTitle>
        <label className="labelled">
          {translate("goals.new.what")}
          <input
            className="text-box"
            autoFocus
            maxLength={GOAL_TITLE_MAX_CHARS}
            value={title}
            onChange={(event) => setTitle(event.target.value)}
            data-testid="input-goal-title"
          />
        </label>
        <label className="labelled">
          <span>
            {translate("goals.new.why")} <span className="text-faint">{translate("goals.new.optional")}</span>
          </span>
          <AutoGrowTextarea
            className="min-h-24"
            value={description}
            onChange={(event) => setDescription(event.target.value)}
            data-testid="input-goal-description"
          />
          <TooLongNote length={length} max={GOAL_DESCRIPTION_MAX_CHARS} />
        </label>
        <label className="labelled">
          {translate("goals.new.keeper")}
          <select
            className="text-box"
            value={keeperId}
            onChange={(event) => setPicked(event.target.value)}
            data-testid="select-goal-keeper"
          >
            {choices.map(({ userId, label }) => (
              <option key={userId} value={userId}>
                {label}
              </option>
            ))}
          </select>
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
            disabled={!title.trim() || length > GOAL_DESCRIPTION_MAX_CHARS}
            data-testid="button-start-goal"
          >
            {translate("goals.new.start")}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}

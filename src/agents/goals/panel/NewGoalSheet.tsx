/*
 * Collects a title, an optional description and a keeper, and starts a goal in the room from them.
 * The input is a draft kept by room, while the possible keepers come from useGoalKeeperChoices and
 * can change while the sheet is open. Submitting settles on a keeper, starts the goal, reports its
 * root and closes the sheet.
 */
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { LabeledTextArea } from "../../../app/ui/settings/LabeledTextArea.tsx";
import { LabeledTextBox } from "../../../app/ui/settings/LabeledTextBox.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { GOAL_DESCRIPTION_MAX_CHARS, GOAL_TITLE_MAX_CHARS } from "../../../model/goals/goalText.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../../text/translate.ts";
import { startGoal } from "../handOff/startGoal.ts";
import { useGoalKeeperChoices } from "./useGoalKeeperChoices.ts";

interface NewGoal {
  title: string;
  description: string;
  /** The chosen keeper. */
  picked?: string;
  /**
   * Part of the draft, so a repeated start passes on the same map as the failed one.
   */
  tries: EarlierTries;
}

/** By room. */
const newGoals = createFormDrafts<NewGoal>("new goal");

interface NewGoalSheetProps {
  roomId: string;
  onClose: () => void;
  onStarted?: (rootId: string) => void;
}

export function NewGoalSheet({ roomId, onClose, onStarted }: NewGoalSheetProps) {
  // Typing a title or a description makes the form filled; choosing a keeper alone doesn't.
  const { form, filled, change, discard, send } = useFormDraft(
    newGoals,
    roomId,
    () => ({ title: "", description: "", tries: new Map() }),
    ({ title, description }) => Boolean(title.trim() || description.trim()),
  );
  const { title, description, picked, tries } = form;
  const { choices, preferred } = useGoalKeeperChoices(roomId);
  const { busy, error, attempt } = useAttempt("[goals] Failed to start a goal:");
  // Until the user picks somebody, this follows `preferred`, which may still change as the room's
  // agents become known.
  const keeperId = picked ?? preferred;
  const tooLong = isTooLong(title, GOAL_TITLE_MAX_CHARS) || isTooLong(description, GOAL_DESCRIPTION_MAX_CHARS);

  async function start(): Promise<void> {
    // The picked keeper may have left the choices since, for the draft holds just an id. The first
    // choice then takes over.
    const keeper = choices.find(({ userId }) => userId === keeperId) ?? choices[0];
    // The hook gives at least the user as a choice, so this mainly satisfies the type; were it
    // reached, nothing would be sent.
    if (!keeper) throw new Error("There is nobody to keep its Brief");
    const goal = { title, description, keeper: { userId: keeper.userId, name: keeper.name } };
    // The client is fetched inside the callback, so failing to get one counts as a failed send.
    // The steps below are then skipped and the sheet stays open.
    const { rootId } = await send(async () => startGoal(await clientFor(roomId), roomId, goal, tries));
    onStarted?.(rootId);
    onClose();
  }

  const submit = () => void attempt(start, translate("goals.new.failed"));

  // The title must hold more than blanks, and neither text may be too long. Trimming serves that
  // check alone: startGoal gets both texts as typed.
  return (
    <FormSheet
      title={translate("goals.new.title")}
      busy={busy}
      filled={filled}
      error={error}
      cancel={translate("goals.cancel")}
      submit={{
        label: translate("goals.new.start"),
        disabled: !title.trim() || tooLong,
        testId: "button-start-goal",
      }}
      onSubmit={submit}
      onClose={() => {
        // Cancelling drops the draft, so the next sheet for this room doesn't bring the text back.
        discard();
        onClose();
      }}
      testId="new-goal-sheet"
    >
      <LabeledTextBox
        label={translate("goals.new.what")}
        autoFocus
        max={GOAL_TITLE_MAX_CHARS}
        value={title}
        onChange={(title) => change({ title })}
        testId="input-goal-title"
      />
      <LabeledTextArea
        label={
          <span>
            {translate("goals.new.why")} <span className="text-faint">{translate("goals.new.optional")}</span>
          </span>
        }
        readOnly={busy}
        max={GOAL_DESCRIPTION_MAX_CHARS}
        value={description}
        onChange={(description) => change({ description })}
        testId="input-goal-description"
      />
      <label className="labelled">
        {translate("goals.new.keeper")}
        <select
          className="text-box"
          value={keeperId}
          onChange={(event) => change({ picked: event.target.value })}
          data-testid="select-goal-keeper"
        >
          {choices.map(({ userId, label }) => (
            <option key={userId} value={userId}>
              {label}
            </option>
          ))}
        </select>
      </label>
    </FormSheet>
  );
}

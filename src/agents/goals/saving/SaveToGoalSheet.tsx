/*
 * Lets somebody tick the goals that should keep a message, and sends the differences when the
 * sheet is finished or dismissed. Ticks are only collected in state; finish compares them with
 * what this sheet has already sent, or else with the store, and sends one change per goal. Goals
 * that fail keep the sheet open, and another finish tries just those again. A new goal can be
 * started in between and comes back ticked.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { formatRowTime } from "../../../app/values/formatRowTime.ts";
import { FileTypeBadge } from "../../../model/files/FileTypeBadge.tsx";
import { mediaKindOf } from "../../../model/files/mediaKind.ts";
import { buildGoalSavedContent, buildGoalUnsavedContent } from "../../../model/goals/buildGoalContent.ts";
import { isSavedInGoal } from "../../../model/goals/goalRecord.ts";
import { useRoomGoals } from "../../../model/goals/useGoals.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { joinNames } from "../../../text/nameList.ts";
import { translate } from "../../../text/translate.ts";
import { NewGoalSheet } from "../panel/NewGoalSheet.tsx";
import { sendGoalChange } from "../sendGoalChange.ts";
import { savedMessageLabel } from "./savedMessageLabel.ts";

/**
 * By root ID, whether the goal should keep the message. A goal that was never touched has no
 * entry.
 */
type Choices = ReadonlyMap<string, boolean>;

interface SaveToGoalSheetProps {
  event: TimelineEvent;
  onClose: () => void;
}

/** Chooses the goals that keep a message. */
export function SaveToGoalSheet({ event, onClose }: SaveToGoalSheetProps) {
  const { eventId, roomId } = event;
  const goals = useRoomGoals(roomId);
  /** By the goal's root, in the order of the first taps. */
  const [chosen, setChosen] = useState<Choices>(new Map());
  // Bridges the time until a sent change has come back into the goals.
  const [sent, setSent] = useState<Choices>(new Map());
  // One map for the life of the sheet, handed to each send, so a second try has what the first one
  // left there.
  const [tries] = useState<EarlierTries>(() => new Map());
  const [busy, setBusy] = useState(false);
  const [startsGoal, setStartsGoal] = useState(false);
  const [failed, setFailed] = useState<readonly string[]>([]);
  const label = savedMessageLabel(event);
  const title = translate("goals.saveTo.title");

  const goalOf = (rootId: string) => goals.find((goal) => goal.rootId === rootId);
  // A goal just started may not be in the list yet and counts as not keeping the message.
  function isSaved(rootId: string): boolean {
    const goal = goalOf(rootId);
    return goal !== undefined && isSavedInGoal(goal, eventId);
  }
  function choose(rootId: string, wanted: boolean): void {
    // Setting a key again keeps its place in the map, so a second tap doesn't change the order of
    // sending.
    setChosen((before) => new Map(before).set(rootId, wanted));
    // With the failure gone from view, closing the sheet sends again instead of just leaving.
    setFailed([]);
  }

  async function finish(): Promise<void> {
    setBusy(true);
    setFailed([]);
    const failures: string[] = [];
    // One after the other. A goal that was ticked and unticked again ends at its old value and
    // sends nothing.
    for (const [rootId, wanted] of chosen) {
      // What this sheet has sent counts before the goal shows it.
      if (wanted === (sent.get(rootId) ?? isSaved(rootId))) continue;
      const build = wanted ? buildGoalSavedContent : buildGoalUnsavedContent;
      try {
        await sendGoalChange(roomId, rootId, build(eventId, label), tries);
        // If the first goal succeeds and the second fails, the next finish skips the first because
        // of this entry.
        setSent((before) => new Map(before).set(rootId, wanted));
      } catch (error) {
        console.error("[goals] Failed to change what a goal keeps:", error);
        // The loop goes on, so one failure doesn't keep the other goals from being changed.
        failures.push(rootId);
      }
    }
    setBusy(false);
    setFailed(failures);
    if (failures.length === 0) onClose();
  }

  /** Nobody ticks a goal to forget it. Whoever has read that it can't be changed now gets out without another try. */
  function close(): void {
    // A sheet closed while sending would hide a failure that is still to come.
    if (busy) return;
    if (failed.length > 0) onClose();
    else void finish();
  }

  // A failed goal that the list doesn't have yet has no title to show, so it goes by the general
  // name.
  const failedTitles = joinNames(failed.map((id) => goalOf(id)?.title ?? translate("goals.saveTo.newGoal")));
  // Takes the place of the sheet while the component stays mounted, so the ticks made so far are
  // still there afterwards. The started goal is only ticked here; the message goes to it with the
  // next finish.
  if (startsGoal) {
    return (
      <NewGoalSheet roomId={roomId} onClose={() => setStartsGoal(false)} onStarted={(rootId) => choose(rootId, true)} />
    );
  }
  return (
    <Overlay open onClose={close} title={title} visibleTitle>
      <div className="goal-sheet" data-testid="save-to-goal-sheet">
        <OverlayTitle>{title}</OverlayTitle>
        <div className="goal-what">
          {mediaKindOf(event.content) && <FileTypeBadge name={label} />}
          <span className="line-clamp-2">{label}</span>
        </div>
        <div className="choices">
          {goals.map(({ rootId, title: name, saved, changedAt }) => (
            <label key={rootId} className="goal-choice" data-testid="save-goal-choice">
              <input
                type="checkbox"
                className="tick"
                checked={chosen.get(rootId) ?? isSaved(rootId)}
                disabled={busy}
                onChange={({ target }) => choose(rootId, target.checked)}
              />
              <span className="words">
                {name}
                <small>{translate("goals.saveTo.row", { count: saved.length, time: formatRowTime(changedAt) })}</small>
              </span>
            </label>
          ))}
        </div>
        <button
          type="button"
          className="text-button new"
          disabled={busy}
          onClick={() => setStartsGoal(true)}
          data-testid="button-save-new-goal"
        >
          <Plus className="icon s16" aria-hidden />
          {translate("goals.panel.newGoal")}
        </button>
        {failed.length > 0 && (
          <p className="alert" role="alert">
            {translate("goals.saveTo.failed", { titles: failedTitles })}
          </p>
        )}
        <DialogActions>
          <ActionButton tone="primary" busy={busy} onClick={() => void finish()} data-testid="button-save-goal-done">
            {translate("goals.done")}
          </ActionButton>
        </DialogActions>
      </div>
    </Overlay>
  );
}

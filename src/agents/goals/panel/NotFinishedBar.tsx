/*
 * Says that a goal isn't finished and offers a button to name its keeper to those who may do so.
 * Pressing it completes the handoff recorded for the goal, or falls back on the keeper that a new
 * goal would get.
 */
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useDecidesGoal } from "../../../model/goals/useDecidesGoal.ts";
import { translate } from "../../../text/translate.ts";
import { finishGoalHandoff } from "../handOff/finishGoalHandoff.ts";
import { readUnfinishedGoals } from "../handOff/unfinishedGoals.ts";
import { useGoalKeeperChoices } from "./useGoalKeeperChoices.ts";

/** Under a goal whose keeper was never named. */
export function NotFinishedBar({ roomId, goal }: { roomId: string; goal: GoalRecord }) {
  const me = useSessionStore((state) => state.userId);
  const decides = useDecidesGoal(goal);
  return (
    <p className="not-finished">
      {translate("goals.panel.notFinished")}
      {/* Nobody takes notice of a keeper whom others name. */}
      {(decides || goal.creator === me) && <FinishButton roomId={roomId} rootId={goal.rootId} />}
    </p>
  );
}

/**
 * Kept apart from the bar, so the keeper choices are worked out just for users who get the button.
 */
function FinishButton({ roomId, rootId }: { roomId: string; rootId: string }) {
  const { choices, preferred } = useGoalKeeperChoices(roomId);
  const { busy, attempt } = useAttempt("[goals] Failed to name the keeper:");

  async function finish(): Promise<void> {
    const client = await clientFor(roomId);
    const room = client.getRoom(roomId);
    // Without the room or a record for this root, `wanted` is empty and the choice below counts.
    const wanted = room && readUnfinishedGoals(room).find((handoff) => handoff.rootId === rootId);
    const choice = choices.find(({ userId }) => userId === preferred) ?? choices[0];
    // The recorded keeper wins over the present preference: if the handoff names one agent and
    // another has written since, the first is still named.
    const keeper = wanted ? { userId: wanted.keeper, name: wanted.name } : choice;
    if (keeper) await finishGoalHandoff(client, roomId, rootId, { userId: keeper.userId, name: keeper.name });
  }

  return (
    // The bar stays after a failure, and says enough.
    <button type="button" disabled={busy} onClick={() => void attempt(finish, "")} data-testid="button-finish-goal">
      {translate("goals.panel.finish")}
    </button>
  );
}

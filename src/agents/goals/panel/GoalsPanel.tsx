/*
 * Lists a room's goals, with a button to start a new one where the room allows it. What stands
 * above or in place of the rows depends on two things: how many goals there are and whether the
 * store counts the room as known.
 */
import { Flag, Plus } from "lucide-react";
import { useState } from "react";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { useRoomGoals } from "../../../model/goals/useGoals.ts";
import { translate } from "../../../text/translate.ts";
import { GoalRow } from "./GoalRow.tsx";
import { NewGoalSheet } from "./NewGoalSheet.tsx";

interface GoalsPanelProps {
  roomId: string;
  /** Whether a new one can be started there. */
  writable: boolean;
  /** Keep it the same function. */
  onOpen: (rootId: string) => void;
}

/** The goals of a room. */
export function GoalsPanel({ roomId, writable, onOpen }: GoalsPanelProps) {
  const goals = useRoomGoals(roomId);
  // Tells an empty room from one still loading: no goals and not known shows the loading hint, no
  // goals but known shows the empty notice. Goals that are there before the room is known are
  // listed, but without a count.
  const known = useGoalsStore((state) => state.known.has(roomId));
  // Independent of `writable`: a sheet that is already open stays if the button goes away.
  const [starting, setStarting] = useState(false);
  return (
    <div className="goals-panel" data-testid="goals-panel">
      {known && goals.length > 0 && (
        <p className="caption">{translate("goals.panel.count", { count: goals.length })}</p>
      )}
      {goals.length === 0 && !known && (
        <p className="hint" role="status">
          {translate("goals.panel.loading")}
        </p>
      )}
      {goals.length === 0 && known && (
        <div className="empty">
          <span className="circle">
            <Flag className="icon s24" aria-hidden />
          </span>
          <p>{translate("goals.panel.empty")}</p>
        </div>
      )}
      {goals.map((goal) => (
        <GoalRow key={goal.rootId} roomId={roomId} goal={goal} onOpen={onOpen} />
      ))}
      {writable && (
        <button type="button" className="new" onClick={() => setStarting(true)} data-testid="button-new-goal">
          <Plus className="icon s16" aria-hidden />
          {translate("goals.panel.newGoal")}
        </button>
      )}
      {starting && <NewGoalSheet roomId={roomId} onClose={() => setStarting(false)} />}
    </div>
  );
}

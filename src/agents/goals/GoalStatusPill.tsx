/*
 * Shows a goal's status as a small translated label, with a tint for each status but `working`.
 */
import type { GoalStatus } from "../../model/goals/goalContent.ts";
import { translate } from "../../text/translate.ts";

/**
 * Typed by `GoalStatus`, so a new status doesn't compile until it has an entry here.
 */
const TINTS: Readonly<Record<GoalStatus, string>> = { working: "", done: "done", dropped: "open" };

export function GoalStatusPill({ status }: { status: GoalStatus }) {
  return (
    <span className={`chip-status ${TINTS[status]}`} data-testid="goal-status">
      {translate(`goals.status.${status}`)}
    </span>
  );
}

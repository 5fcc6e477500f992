import { isGoalUpdateContent } from "../../../model/goals/goalContent.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { type GoalChangeKind, goalChangeKind } from "./goalChange.ts";

/** The changes that a row's line tells, beginning with its own. */
export type GoalRun = readonly TimelineEvent[];

interface OpenRun {
  kind: GoalChangeKind;
  sender: string;
  rows: TimelineEvent[];
}

/**
 * The lines of goal changes, by the row that shows them: changes of one kind by one sender are told together. A change
 * of which its goal takes no notice has no line, and parts no run.
 */
export function findGoalRuns(
  rows: readonly TimelineEvent[],
  ignored: ReadonlySet<string>,
): ReadonlyMap<TimelineEvent, GoalRun> {
  const runs = new Map<TimelineEvent, GoalRun>();
  let open: OpenRun | undefined;
  for (const row of rows) {
    if (!isGoalUpdateContent(row.content)) {
      open = undefined;
      continue;
    }
    if (ignored.has(row.eventId)) continue;
    const kind = goalChangeKind(row.content);
    if (open && open.kind === kind && open.sender === row.sender) {
      open.rows.push(row);
      continue;
    }
    const run = [row];
    open = kind && { kind, sender: row.sender, rows: run };
    runs.set(row, run);
  }
  for (const [first, run] of runs) runs.set(first, asBefore(first, run));
  return runs;
}

const lastRuns = new WeakMap<TimelineEvent, GoalRun>();

/** An unchanged run stays the same list, so that new messages don't redraw it. */
function asBefore(first: TimelineEvent, run: GoalRun): GoalRun {
  const before = lastRuns.get(first);
  if (before?.length === run.length && before.every((row, index) => row === run[index])) return before;
  lastRuns.set(first, run);
  return run;
}

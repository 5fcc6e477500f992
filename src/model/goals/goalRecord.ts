import type { GoalStatus } from "./goalContent.ts";

/** A goal as its thread tells it. A change makes a new record. */
export interface GoalRecord {
  readonly rootId: string;
  readonly title: string;
  /** The empty text when there is none. */
  readonly description: string;
  readonly creator: string;
  /** When the goal was started. */
  readonly at: number;
  readonly status: GoalStatus;
  /** Newest first. */
  readonly saved: readonly SavedGoalItem[];
  /** By member. */
  readonly notes: Readonly<Record<string, GoalNote>>;
  /** Changes by members who had no right to them. Nobody gets to see these. */
  readonly ignored: readonly string[];
  /** How many replies are no changes. */
  readonly messages: number;
  /** Its keeper has been named in the thread. */
  readonly finished: boolean;
  readonly changedAt: number;
  /** Who writes the Brief. */
  readonly keeper?: string;
  readonly brief?: GoalBrief;
}

/** A message that was saved to a goal. */
export interface SavedGoalItem {
  readonly eventId: string;
  /** Who saved it last, and when. */
  readonly by: string;
  readonly at: number;
  /** The versions that this message replaces, the nearest first. */
  readonly earlier: readonly string[];
}

export interface GoalNote {
  readonly text: string;
  readonly by: string;
  readonly at: number;
  readonly id?: string;
}

/** The summary of where the work stands. */
export interface GoalBrief extends GoalNote {
  /** The keeper has changed since, or was named again, and has written none yet. */
  readonly fromEarlierKeeper?: true;
}

/** Whether the message is among what the goal keeps, also as an earlier version. */
export function isSavedInGoal(goal: Pick<GoalRecord, "saved">, eventId: string): boolean {
  return goal.saved.some((item) => item.eventId === eventId || item.earlier.includes(eventId));
}

/*
 * Hooks that read a room's goals, or a single one, out of the goals store, and render again when
 * what they read changes.
 */
import { useMemo } from "react";
import { recordsOf } from "../threads/recordsByRoom.ts";
import type { GoalRecord } from "./goalRecord.ts";
import { useGoalsStore } from "./goalsStore.ts";

/**
 * Shared, because a new map from each run of the selector would count as a change and render again
 * without end.
 */
const NO_GOALS: ReadonlyMap<string, GoalRecord> = new Map();

/** A room's goals, the last changed first. */
export function useRoomGoals(roomId: string | undefined): readonly GoalRecord[] {
  const goals = useGoalsStore((state) => (roomId ? recordsOf(state.byRoom, roomId) : NO_GOALS));
  return useMemo(() => [...goals.values()].toSorted((one, other) => other.changedAt - one.changedAt), [goals]);
}

export function useGoal(roomId: string | undefined, rootId: string | undefined): GoalRecord | undefined {
  return useGoalsStore((state) => (roomId && rootId ? recordsOf(state.byRoom, roomId).get(rootId) : undefined));
}

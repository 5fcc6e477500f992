import { create } from "zustand";
import { type RecordsByRoom, withRecord } from "../threads/recordsByRoom.ts";
import type { GoalRecord } from "./goalRecord.ts";

interface GoalOpening {
  roomId: string;
  rootId: string;
  /** When it was asked for. */
  at: number;
}

interface GoalsContent {
  /** By room ID, then by the ID of the goal's root. */
  byRoom: RecordsByRoom<GoalRecord>;
  /** The rooms whose goals are all there. */
  known: ReadonlySet<string>;
  /**
   * Roots of goals with messages that this device can't read yet. Such a goal may have a keeper that isn't seen, so
   * nobody is asked to name one.
   */
  partial: ReadonlySet<string>;
  /** A goal that the chat of its room is to show. The chat view takes it, and sets it back. */
  opening: GoalOpening | null;
}

interface GoalsState extends GoalsContent {
  markKnown(roomId: string): void;
  openGoal(roomId: string, rootId: string): void;
  /** Nothing in place of a goal removes it. */
  set(roomId: string, rootId: string, goal: GoalRecord | null, read?: "whole" | "partial"): void;
}

const NO_GOALS: GoalsContent = { byRoom: new Map(), known: new Set(), partial: new Set(), opening: null };

/** The goals of the rooms that were looked into. A change that changes nothing tells nobody. */
export const useGoalsStore = create<GoalsState>()((set, get) => ({
  ...NO_GOALS,
  markKnown(roomId) {
    const { known } = get();
    if (!known.has(roomId)) set({ known: new Set(known).add(roomId) });
  },
  openGoal: (roomId, rootId) => set({ opening: { roomId, rootId, at: Date.now() } }),
  set(roomId, rootId, goal, read = "whole") {
    const { byRoom, partial } = get();
    const goals = withRecord(byRoom, roomId, rootId, goal);
    const isPartial = goal !== null && read === "partial";
    if (goals === byRoom && partial.has(rootId) === isPartial) return;
    const others = [...partial].filter((other) => other !== rootId);
    set({
      byRoom: goals,
      partial: partial.has(rootId) === isPartial ? partial : new Set(isPartial ? [...others, rootId] : others),
    });
  },
}));

/** When the user signs out. */
export function resetGoalsStore(): void {
  useGoalsStore.setState(NO_GOALS);
}

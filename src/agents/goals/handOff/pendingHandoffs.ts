/*
 * Keeps a list per user in device storage of the goals whose keeper still has to be named. Adding
 * and dropping both read the stored list, take out the entry for that root and write the result
 * back.
 */
import { deviceStorage } from "../../../app/storage/quietStorage.ts";
import { isRecord } from "../../../app/values/isRecord.ts";

/** A goal whose thread doesn't name its keeper yet. */
export interface PendingGoalHandoff {
  roomId: string;
  rootId: string;
  keeper: string;
  /** Of the keeper. */
  name?: string;
}

/* Those begun on this device. They outlive a sign-out: the next sign-in of the same user finishes them. */

const pendingHandoffsKey = (userId: string): string => `wyndlark.goals.pending.${userId}`;

/**
 * Entries of the wrong shape are left out rather than reported, and the next write then removes
 * them from storage too.
 */
export function readPendingHandoffs(userId: string): PendingGoalHandoff[] {
  const stored = deviceStorage.readJSON(pendingHandoffsKey(userId));
  return Array.isArray(stored) ? stored.filter(isPendingHandoff) : [];
}

export function addPendingHandoff(userId: string, handoff: PendingGoalHandoff): void {
  // Replaces an earlier entry for the same root, so a goal stands here once, with its latest
  // keeper, at the end.
  write(userId, [...withoutRoot(userId, handoff.rootId), handoff]);
}

export function dropPendingHandoff(userId: string, rootId: string): void {
  write(userId, withoutRoot(userId, rootId));
}

const withoutRoot = (userId: string, rootId: string) =>
  readPendingHandoffs(userId).filter((handoff) => handoff.rootId !== rootId);

function write(userId: string, handoffs: readonly PendingGoalHandoff[]): void {
  // An empty list removes the key instead of storing "[]".
  if (handoffs.length > 0) deviceStorage.writeJSON(pendingHandoffsKey(userId), handoffs);
  else deviceStorage.remove(pendingHandoffsKey(userId));
}

/**
 * A missing name is fine, as JSON leaves out undefined fields, but null isn't.
 */
function isPendingHandoff(value: unknown): value is PendingGoalHandoff {
  return (
    isRecord(value) &&
    typeof value.roomId === "string" &&
    typeof value.rootId === "string" &&
    typeof value.keeper === "string" &&
    (value.name === undefined || typeof value.name === "string")
  );
}

/*
 * What the page knows of the kept history. All keys begin with the user's ID, so that one user's entries can go together.
 */

/** By event: the stored copy's fingerprint. Unchanged events are not written again. */
export const keptFingerprints = new Map<string, string>();

/** By room: the time of the oldest event put back into the live timeline. */
export const restoredOldestTs = new Map<string, number>();

/** By room: its next save. */
export const historySaveTimers = new Map<string, ReturnType<typeof setTimeout>>();

export const historyStateKey = (userId: string, ...ids: string[]): string => [userId, ...ids].join("|");

export function forgetHistoryState(userId: string): void {
  const prefix = historyStateKey(userId, "");
  for (const [key, timer] of historySaveTimers) {
    if (key.startsWith(prefix)) clearTimeout(timer);
  }
  for (const state of [keptFingerprints, restoredOldestTs, historySaveTimers]) {
    for (const key of state.keys()) {
      if (key.startsWith(prefix)) state.delete(key);
    }
  }
}

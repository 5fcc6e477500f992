import type { SavedGoalItem } from "./goalRecord.ts";

/** What became of a message that somebody saved or took off. */
interface SavedState {
  saved: boolean;
  by: string;
  at: number;
  /** Where in the thread it was named first. */
  firstNamedAt: number;
}

interface Replacement {
  newer: string;
  older: string;
  position: number;
}

/** Collects what is saved to a goal while its thread is walked from the oldest reply on. */
export class SavedItems {
  readonly #states = new Map<string, SavedState>();
  readonly #replacements: Replacement[] = [];

  change(eventId: string, change: Omit<SavedState, "firstNamedAt">, position: number): void {
    const firstNamedAt = this.#states.get(eventId)?.firstNamedAt ?? position;
    this.#states.set(eventId, { ...change, firstNamedAt });
  }

  replace(newer: string, older: string, position: number): void {
    this.#replacements.push({ newer, older, position });
  }

  /** Newest first. A message that a newer one replaces stands with that one. */
  list(): SavedGoalItem[] {
    const { olderOf, replaced } = this.#chains();
    const items: SavedGoalItem[] = [];
    for (const [eventId, { saved, by, at }] of this.#states) {
      if (!saved || replaced.has(eventId)) continue;
      const earlier: string[] = [];
      for (let older = olderOf.get(eventId); older; older = olderOf.get(older)) earlier.push(older);
      items.push({ eventId, by, at, earlier });
    }
    return items.toSorted((one, other) => other.at - one.at);
  }

  /** Later replacements go first. Only saved messages take part, so taking one off sets free what it replaced. */
  #chains(): { olderOf: Map<string, string>; replaced: Set<string> } {
    const olderOf = new Map<string, string>();
    const replaced = new Set<string>();
    // The two ends of each chain, each by the other: a circle shows without a walk along the chain.
    const oldestOf = new Map<string, string>();
    const newestOf = new Map<string, string>();
    for (const { newer, older, position } of this.#replacements.toReversed()) {
      const before = this.#states.get(older);
      if (!before?.saved || !this.#states.get(newer)?.saved) continue;
      if (before.firstNamedAt >= position || olderOf.has(newer) || replaced.has(older)) continue;
      const oldest = oldestOf.get(older) ?? older;
      if (oldest === newer) continue;
      const newest = newestOf.get(newer) ?? newer;
      oldestOf.set(newest, oldest);
      newestOf.set(oldest, newest);
      olderOf.set(newer, older);
      replaced.add(older);
    }
    return { olderOf, replaced };
  }
}

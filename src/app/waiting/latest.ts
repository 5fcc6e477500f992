/**
 * For waiting work that a newer run, or the user, can overtake: ask after every `await` whether this run still counts.
 *
 *     const searches = latestOf();
 *     const isLatest = searches.begin();
 *     const found = await search(text);
 *     if (!isLatest()) return;
 */
export interface Latest {
  /** Begins a run and outdates the earlier ones. The answer tells whether this run is still the latest. */
  begin(): () => boolean;
  /** Outdates the running one without beginning another. */
  drop(): void;
}

export function latestOf(): Latest {
  let current = 0;
  return {
    begin() {
      current += 1;
      const own = current;
      return () => own === current;
    },
    drop() {
      current += 1;
    },
  };
}

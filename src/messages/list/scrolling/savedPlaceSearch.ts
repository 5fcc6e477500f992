import type { ScrollPlace } from "./rowElements.ts";

/** How many loads the list spends by itself on reaching one row. */
export const AUTO_LOAD_LIMIT = 15;

const FIRST_PATIENCE_MS = 5000;
const PATIENCE_WHILE_LOADING_MS = 60_000;

interface SavedPlaceSearch {
  /** The place, once, when its row has arrived. */
  takeIfFound(isDrawn: (eventId: string) => boolean): ScrollPlace | undefined;
  /** Starts the next load, if the search still goes on. */
  proceed(loading: boolean, load: () => boolean): void;
  drop(): void;
}

/** The row that the user left a chat at may not be loaded any more, after a reload for one. */
export function searchSavedPlace(saved: ScrollPlace | undefined): SavedPlaceSearch {
  let place = saved;
  let deadline = Date.now() + FIRST_PATIENCE_MS;
  let loads = 0;
  const isSearching = () => place !== undefined && Date.now() <= deadline;

  return {
    takeIfFound(isDrawn) {
      const found = place && isSearching() && isDrawn(place.id) ? place : undefined;
      if (found) place = undefined;
      return found;
    },
    proceed(loading, load) {
      if (!isSearching()) return;
      const started = !loading && loads < AUTO_LOAD_LIMIT && load();
      if (started) loads += 1;
      if (started || loading) deadline = Date.now() + PATIENCE_WHILE_LOADING_MS;
    },
    drop() {
      place = undefined;
    },
  };
}

import { useSyncExternalStore } from "react";
import { calendarDay } from "../../../app/values/calendarDay.ts";
import { onVisibleOrOnline } from "../../../app/waiting/onVisibleOrOnline.ts";

const LOOK_EVERY_MS = 60_000;

function lookAgain(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS);
  // While a phone sleeps, no time passes for its timers.
  const stopWatching = onVisibleOrOnline(look);
  return () => {
    clearInterval(timer);
    stopWatching();
  };
}

/** The day's number on the user's calendar. A view that asks is drawn anew when a day ends. */
export const useToday = (): number => useSyncExternalStore(lookAgain, () => calendarDay(Date.now()));

import { useSyncExternalStore } from "react";
import { calendarDay } from "../../../app/values/calendarDay.ts";

const LOOK_EVERY_MS = 60_000;

function lookAgain(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}

/** The day's number on the user's calendar. A view that asks is drawn anew when a day ends. */
export const useToday = (): number => useSyncExternalStore(lookAgain, () => calendarDay(Date.now()));

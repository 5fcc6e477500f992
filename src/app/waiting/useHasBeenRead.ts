import { useEffect, useReducer, useState } from "react";
import { useSlow } from "./useSlow.ts";

const READING_MS = 500;

/**
 * For a question that comes up by itself, under a press that may be meant for what stood there before: nobody who has read
 * it answers sooner.
 */
export const useHasBeenRead = (shown = true): boolean => useSlow(shown, READING_MS);

/**
 * The same for a question that any link can bring up: the page with the link may put a window of its own before this one,
 * and take it away under a double click.
 */
export function useHasBeenReadInFront(shown = true): boolean {
  const [timesInFront, comeToFront] = useReducer((times: number) => times + 1, 0);
  const [readAt, setReadAt] = useState<number>();
  useEffect(() => {
    window.addEventListener("focus", comeToFront);
    return () => window.removeEventListener("focus", comeToFront);
  }, []);
  useEffect(() => {
    if (!shown) return undefined;
    const timer = setTimeout(() => setReadAt(timesInFront), READING_MS);
    return () => clearTimeout(timer);
  }, [shown, timesInFront]);
  return readAt === timesInFront;
}

import { useSlow } from "./useSlow.ts";

const READING_MS = 500;

/**
 * For a question that comes up by itself, under a press that may be meant for what stood there before: nobody who has read
 * it answers sooner.
 */
export const useHasBeenRead = (shown = true): boolean => useSlow(shown, READING_MS);

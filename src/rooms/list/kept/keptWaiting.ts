import { useEffect } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { readKeptData, writeKeptData } from "../../../app/storage/keptUserData.ts";
import { useIsLooking } from "../../../model/cards/useIsLooking.ts";
import { useWaitingCards } from "../../../model/cards/useRequestCards.ts";
import { useTopicsNeedingMe } from "../../../model/topics/useTopics.ts";

/** Topics wait for as long as it takes. */
const NO_END = Number.MAX_SAFE_INTEGER;

/** How much waited for the user when the device last knew, without what has lapsed since. */
export function countKeptWaiting(userId: string | null): number {
  const kept = readKeptData("waiting", userId);
  return Array.isArray(kept) ? kept.filter((until) => typeof until === "number" && until > Date.now()).length : 0;
}

/**
 * Draws nothing. It notes what waits, and until when, so that the next start has a place for it above the chats at once: they
 * would all move down just as the user picks one.
 */
export function WaitingNote(): null {
  const userId = useSessionStore((state) => state.userId);
  const cards = useWaitingCards();
  const topics = useTopicsNeedingMe(userId);
  const isLooking = useIsLooking();
  useEffect(() => {
    if (isLooking) return;
    const ends = [...cards.map(({ request }) => request.expires_at), ...topics.map(() => NO_END)];
    writeKeptData("waiting", userId, ends);
  }, [userId, cards, topics, isLooking]);
  return null;
}

import { create } from "zustand";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useRequestCardsStore } from "./requestCardsStore.ts";
import { listWaitingCards } from "./waitingCards.ts";

/** Of which kind all was found that waits for the user. Until then, nobody can say that nothing does. */
export const useWaitingFound = create<Record<"cards" | "topics", boolean>>()(() => ({ cards: false, topics: false }));

/** Whether something may still turn out to wait for the user: it wasn't found yet, or what has become of it isn't known. */
export function useIsLooking(): boolean {
  const me = useSessionStore((state) => state.userId) ?? "";
  const allFound = useWaitingFound(({ cards, topics }) => cards && topics);
  // Cards come by the hundred when a client starts.
  return useRequestCardsStore(
    (filed) => !allFound || listWaitingCards(filed, me, Date.now()).some(({ card }) => !filed.checked[card.eventId]),
  );
}

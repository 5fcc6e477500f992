import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";
import { listWaitingCards } from "../../model/cards/waitingCards.ts";
import { useWaitingFound } from "./followWaiting.ts";

/** Whether something may still turn out to wait for the user: it wasn't found yet, or what has become of it isn't known. */
export function useIsLooking(): boolean {
  const me = useSessionStore((state) => state.userId) ?? "";
  const allFound = useWaitingFound(({ cards, topics }) => cards && topics);
  const isUnsure = useRequestCardsStore((filed) =>
    listWaitingCards(filed, me, Date.now()).some(({ card }) => !filed.checked[card.eventId]),
  );
  return !allFound || isUnsure;
}

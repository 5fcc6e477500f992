import { useMemo, useSyncExternalStore } from "react";
import { shallow } from "zustand/shallow";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useIgnoredUsers } from "../people/ignoredUsers.ts";
import { readPassedCards } from "./passedCards.ts";
import { useRequestCardsStore } from "./requestCardsStore.ts";
import { listWaitingCards, type RequestCardView, resolveRequestCard } from "./waitingCards.ts";

/** A card's time runs out without any event. */
const CLOCK_MS = 15_000;

/** What a card shows now. The view is drawn again only when that changes, not with every other card or every tick. */
export function useRequestCardView(cardEventId: string): RequestCardView | null {
  const read = useMemo(() => steadily(() => readCard(cardEventId), shallow), [cardEventId]);
  return useSyncExternalStore(followCards, read);
}

/**
 * The cards that wait for the user's answer, newest first. Only those whose edits were looked up: one that its agent has
 * closed since never flashes up. Blocked people ask for nothing, here as in their chats.
 */
export function useWaitingCards(): readonly RequestCardView[] {
  const me = useSessionStore((state) => state.userId);
  const read = useMemo(() => steadily(() => (me ? unpassedCards(me) : []), areSameCards), [me]);
  const views = useSyncExternalStore(followCards, read);
  const ignored = useIgnoredUsers();
  return useMemo(() => views.filter(({ card }) => !ignored.includes(card.sender)), [views, ignored]);
}

function readCard(cardEventId: string): RequestCardView | null {
  return resolveRequestCard(useRequestCardsStore.getState(), cardEventId, Date.now());
}

function unpassedCards(me: string): readonly RequestCardView[] {
  const waiting = listWaitingCards(useRequestCardsStore.getState(), me, Date.now(), true);
  const passed = waiting.length > 0 ? readPassedCards(me) : [];
  return waiting.filter(({ card }) => !passed.includes(card.eventId));
}

function areSameCards(views: readonly RequestCardView[], others: readonly RequestCardView[]): boolean {
  return views.length === others.length && views.every((view, place) => shallow(view, others[place]));
}

function followCards(changed: () => void): () => void {
  const stopStore = useRequestCardsStore.subscribe(changed);
  const clock = setInterval(changed, CLOCK_MS);
  return () => {
    stopStore();
    clearInterval(clock);
  };
}

/** Gives the same object until there is a different value to give. */
function steadily<Value>(read: () => Value, isSame: (one: Value, other: Value) => boolean): () => Value {
  let last = read();
  return () => {
    const next = read();
    if (!isSame(last, next)) last = next;
    return last;
  };
}

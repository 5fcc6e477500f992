/*
 * Works out what each filed card shows at a given moment. The store keeps cards, edits and answers
 * apart by the card's event ID, and viewOf joins them anew for each view. The hooks add the
 * ticking clock, so a card can expire on screen without any change to the store.
 */
import { useMemo } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useNow } from "../../app/waiting/useNow.ts";
import type { AgentRequest, RequestAnswer, RequestState } from "./agentRequest.ts";
import { effectiveRequestState } from "./describeCard.ts";
import { readPassedCards } from "./passedCards.ts";
import {
  type RequestCard,
  type RequestCardEdit,
  type RequestCards,
  useRequestCardsStore,
} from "./requestCardsStore.ts";

/** What a card shows now. */
export interface RequestCardView {
  card: RequestCard;
  request: AgentRequest;
  state: RequestState;
  /** The user's answer, while the agent hasn't confirmed it. */
  pendingAnswer?: RequestAnswer;
}

export function resolveRequestCard(filed: RequestCards, eventId: string, now: number): RequestCardView | null {
  const card = filed.cards[eventId];
  return card ? viewOf(card, filed.edits[eventId], filed.answers[eventId], now) : null;
}

/** The cards that wait for the user's answer, newest first. */
export function listWaitingCards(filed: RequestCards, me: string, now: number, checkedOnly = false): RequestCardView[] {
  // A card with a pending answer counts as answered in viewOf, so it drops out here before the
  // agent confirms.
  return Object.keys(filed.cards)
    .filter((eventId) => !checkedOnly || filed.checked[eventId])
    .flatMap((eventId) => resolveRequestCard(filed, eventId, now) ?? [])
    .filter(({ card, request, state }) => state === "waiting" && card.sender !== me && request.asks.includes(me))
    .toSorted((one, other) => other.card.timestamp - one.card.timestamp);
}

export function useRequestCardView(cardEventId: string): RequestCardView | null {
  // Picks out the entries of this one card, so that changes to others don't draw it again.
  const card = useRequestCardsStore((state) => state.cards[cardEventId]);
  const edits = useRequestCardsStore((state) => state.edits[cardEventId]);
  const answer = useRequestCardsStore((state) => state.answers[cardEventId]);
  const now = useNow();
  return useMemo(() => (card ? viewOf(card, edits, answer, now) : null), [card, edits, answer, now]);
}

/** Only cards whose edits were looked up: one that its agent has closed since never flashes up. */
export function useWaitingCards(): RequestCardView[] {
  const me = useSessionStore((state) => state.userId);
  const filed = useRequestCardsStore();
  const now = useNow();
  return useMemo(() => {
    if (!me) return [];
    const passed = readPassedCards(me);
    return listWaitingCards(filed, me, now, true).filter(({ card }) => !passed.includes(card.eventId));
  }, [filed, me, now]);
}

/** The agent's newest edit decides, then the clock, then the user's own answer. */
function viewOf(
  card: RequestCard,
  edits: readonly RequestCardEdit[] = [],
  answer: RequestAnswer | undefined,
  now: number,
): RequestCardView {
  // An edit can be filed before its card is known, so sender and room are compared only here. With
  // a card at 100 and edits at 90, 120 and 120, the last one wins: a tie goes to the later in the
  // list, and an edit older than the card is ignored.
  const { request } = edits
    .filter((edit) => edit.sender === card.sender && edit.roomId === card.roomId)
    .reduce((newest, edit) => (edit.timestamp >= newest.timestamp ? edit : newest), card);
  const state = effectiveRequestState(request, now);
  // The user's answer only covers a request that still waits; once an edit or the clock has ended
  // it, that state shows instead.
  if (state === "waiting" && answer) return { card, request, state: "answered", pendingAnswer: answer };
  return { card, request, state };
}

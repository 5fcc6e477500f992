import type { AgentRequest, RequestAnswer, RequestState } from "./agentRequest.ts";
import { currentRequest, isCopiedCard, waitsSince } from "./copiedCards.ts";
import { effectiveRequestState } from "./describeCard.ts";
import type { RequestCard, RequestCards } from "./requestCardsStore.ts";

/** What a card shows now. */
export interface RequestCardView {
  card: RequestCard;
  request: AgentRequest;
  state: RequestState;
  /** The user's answer, while the agent hasn't confirmed it, and when they gave it. */
  pendingAnswer?: RequestAnswer;
  pendingSince?: number;
  /** It takes no answer, as that would answer somebody else's card too. */
  isCopy?: boolean;
  /** Withdrawn because whoever asked has left. */
  isAbandoned?: boolean;
}

/** The agent's newest edit decides, then the clock, then the user's own answer, then whether the agent is still there. */
export function resolveRequestCard(filed: RequestCards, eventId: string, now: number): RequestCardView | null {
  const card = filed.cards[eventId];
  if (!card) return null;
  const request = currentRequest(card, filed.edits[eventId]);
  const state = effectiveRequestState(request, now);
  if (state !== "waiting") return { card, request, state };
  const pendingAnswer = filed.answers[eventId];
  const pendingSince = filed.answeredAt[eventId] ?? 0;
  if (pendingAnswer && pendingSince >= waitsSince(card, filed.edits[eventId])) {
    return { card, request, state: "answered", pendingAnswer, pendingSince };
  }
  if (filed.abandoned[eventId]) return { card, request, state: "withdrawn", isAbandoned: true };
  return isCopiedCard(filed, card, now) ? { card, request, state, isCopy: true } : { card, request, state };
}

/** The cards that wait for the user's answer, newest first. */
export function listWaitingCards(filed: RequestCards, me: string, now: number, checkedOnly = false): RequestCardView[] {
  return Object.keys(filed.cards)
    .filter((eventId) => !checkedOnly || filed.checked[eventId])
    .flatMap((eventId) => resolveRequestCard(filed, eventId, now) ?? [])
    .filter(({ card, request, state, isCopy }) => {
      return state === "waiting" && !isCopy && card.sender !== me && request.asks.includes(me);
    })
    .toSorted((one, other) => other.card.timestamp - one.card.timestamp);
}

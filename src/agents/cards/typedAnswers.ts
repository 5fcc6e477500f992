import { type AgentRequest, parseRequestAnswer, type RequestAnswer } from "../../model/cards/agentRequest.ts";
import { currentRequest, isCopiedCard } from "../../model/cards/copiedCards.ts";
import { type RequestCard, type RequestCards, useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";
import { type ParsedResponse, YES_NO_PATTERN } from "./readResponse.ts";

/** A message of the user that may answer a card. */
export interface GivenAnswer {
  roomId: string;
  /** The user. */
  by: string;
  answer: ParsedResponse;
  /** When it was sent: what a card was at that moment decides whether it was meant. */
  sentAt: number;
}

/** The user's answers that were seen before their card. */
export const unmatchedRequestAnswers: GivenAnswer[] = [];

export function resolveTypedAnswer(
  { answer, typed = "" }: ParsedResponse,
  request: AgentRequest,
): RequestAnswer | null {
  if (answer !== undefined) return parseRequestAnswer(answer, request);
  switch (request.kind) {
    case "approval":
      if (!YES_NO_PATTERN.test(typed)) return null;
      return /^y/i.test(typed) ? "allow" : "deny";
    case "choice":
      return /^\d$/.test(typed) ? parseRequestAnswer({ choice: Number(typed) - 1 }, request) : null;
    case "question":
      return parseRequestAnswer({ text: typed }, request);
  }
}

/** An ID is short and can come again: it means the room's newest card with it. */
export function findCardForAnswer(filed: RequestCards, given: GivenAnswer): RequestCard | null {
  const named = Object.values(filed.cards).filter((card) => isMeant(filed, card, given));
  return named.toSorted((one, other) => other.timestamp - one.timestamp)[0] ?? null;
}

/** Gives a card that has just come the answers that waited for it. */
export function applyQueuedAnswers(card: RequestCard): void {
  for (const given of unmatchedRequestAnswers.splice(0)) {
    if (!applyIfMeant(card, given)) unmatchedRequestAnswers.push(given);
  }
}

/** Tells whether the answer names this card. */
export function applyIfMeant(card: RequestCard, given: GivenAnswer): boolean {
  const meant = isMeant(useRequestCardsStore.getState(), card, given);
  if (meant) applyAnswer(card, given);
  return meant;
}

/** What doesn't fit the card, or comes from somebody whom it doesn't ask, is no answer, but an ordinary message. */
export function applyAnswer(card: RequestCard, { by, answer, sentAt }: GivenAnswer): void {
  const { edits, setAnswer } = useRequestCardsStore.getState();
  const isAsked = currentRequest(card, edits[card.eventId]).asks.includes(by);
  const resolved = isAsked && resolveTypedAnswer(answer, card.request);
  if (resolved) setAnswer(card.eventId, resolved, sentAt);
}

function isMeant(filed: RequestCards, card: RequestCard, { roomId, answer, sentAt }: GivenAnswer): boolean {
  const { requestId, inReplyTo } = answer;
  const isNamed = requestId ? card.request.id === requestId : card.eventId === inReplyTo;
  return card.roomId === roomId && isNamed && !isCopiedCard(filed, card, sentAt);
}

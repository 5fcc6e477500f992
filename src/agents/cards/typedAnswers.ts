import { type AgentRequest, parseRequestAnswer, type RequestAnswer } from "../../model/cards/agentRequest.ts";
import { isCopiedCard, requestAt, waitsSince } from "../../model/cards/copiedCards.ts";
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

/** The user's answers that no card has taken yet: it is still to come, or the edit is that asks for them. */
export const unmatchedRequestAnswers: GivenAnswer[] = [];

/** A message can be read more than once. */
export function queueAnswer(given: GivenAnswer): void {
  const isQueued = unmatchedRequestAnswers.some(
    ({ roomId, sentAt }) => roomId === given.roomId && sentAt === given.sentAt,
  );
  if (!isQueued) unmatchedRequestAnswers.push(given);
}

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

/** Gives a card that has just come, or been edited, the answers that waited for it. */
export function applyQueuedAnswers(card: RequestCard): void {
  const left = unmatchedRequestAnswers.filter((given) => !takesAnswer(card, given));
  unmatchedRequestAnswers.splice(0, Infinity, ...left);
}

/** What this card doesn't take waits for another, or for an edit. */
export function offerAnswer(card: RequestCard, given: GivenAnswer): void {
  if (!takesAnswer(card, given)) queueAnswer(given);
}

function takesAnswer(card: RequestCard, given: GivenAnswer): boolean {
  const filed = useRequestCardsStore.getState();
  const isIts = isMeant(filed, card, given) && findCardForAnswer(filed, given)?.eventId === card.eventId;
  return isIts && applyAnswer(card, given);
}

/**
 * Tells whether the card takes the answer, by what it asked when that was sent. What doesn't fit, or comes from somebody
 * whom it doesn't ask, is an ordinary message.
 */
export function applyAnswer(card: RequestCard, { by, answer, sentAt }: GivenAnswer): boolean {
  const { edits, setAnswer } = useRequestCardsStore.getState();
  const request = requestAt(card, edits[card.eventId], sentAt);
  const resolved = request.asks.includes(by) && resolveTypedAnswer(answer, request);
  const isForThisQuestion = sentAt >= waitsSince(card, edits[card.eventId]);
  if (resolved && isForThisQuestion) setAnswer(card.eventId, resolved, sentAt);
  return Boolean(resolved);
}

function isMeant(filed: RequestCards, card: RequestCard, { roomId, answer, sentAt }: GivenAnswer): boolean {
  const { requestId, inReplyTo } = answer;
  const isReply = card.eventId === inReplyTo;
  // Whoever answered before there was this card meant an earlier one with its ID.
  const isNamed = card.request.id === requestId && (isReply || card.timestamp <= sentAt);
  return card.roomId === roomId && (requestId ? isNamed : isReply) && !isCopiedCard(filed, card, sentAt);
}

import { type AgentRequest, parseRequestAnswer, type RequestAnswer } from "./agentRequest.ts";
import { type RequestCard, type RequestCards, useRequestCardsStore } from "./requestCardsStore.ts";

const YES_NO_PATTERN = /^(?:y|yes|n|no)$/i;

/** A message of the user, read as an answer: to which card, and either what an app sent or what they typed. */
export interface ParsedResponse {
  requestId: string | null;
  inReplyTo: string | null;
  answer?: unknown;
  typed?: string;
}

/** The user's answers that were seen before their card. */
export const unmatchedRequestAnswers: { roomId: string; answer: ParsedResponse }[] = [];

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
export function findCardForAnswer(
  cards: RequestCards["cards"],
  roomId: string,
  requestId: string | null,
  inReplyTo: string | null,
): RequestCard | null {
  const named = Object.values(cards).filter((card) => isMeant(card, roomId, { requestId, inReplyTo }));
  return named.toSorted((one, other) => other.timestamp - one.timestamp)[0] ?? null;
}

/** Gives a card that has just come the answers that waited for it. */
export function applyQueuedAnswers(card: RequestCard): void {
  for (const queued of unmatchedRequestAnswers.splice(0)) {
    if (!isMeant(card, queued.roomId, queued.answer)) {
      unmatchedRequestAnswers.push(queued);
      continue;
    }
    const answer = resolveTypedAnswer(queued.answer, card.request);
    if (answer) useRequestCardsStore.getState().setAnswer(card.eventId, answer);
  }
}

function isMeant(card: RequestCard, roomId: string, { requestId, inReplyTo }: ParsedResponse): boolean {
  return card.roomId === roomId && (requestId ? card.request.id === requestId : card.eventId === inReplyTo);
}

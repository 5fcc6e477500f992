import type { AgentRequest } from "./agentRequest.ts";
import { effectiveRequestState } from "./describeCard.ts";
import type { RequestCard, RequestCardEdit, RequestCards } from "./requestCardsStore.ts";

/**
 * An answer names its card by five letters that anybody can repeat. While a card waits, a later one of somebody else
 * with its ID must get no answer: that would be the answer to the first one too.
 */
export function isCopiedCard(filed: RequestCards, card: RequestCard, now: number): boolean {
  const sameId = cardsById(filed.cards).get(idOf(card)) ?? [];
  return sameId.some((other) => {
    if (other.sender === card.sender || other.timestamp >= card.timestamp) return false;
    return effectiveRequestState(requestAt(other, filed.edits[other.eventId], now), now) === "waiting";
  });
}

/** As the card's sender has last edited it. */
export function currentRequest(card: RequestCard, edits?: readonly RequestCardEdit[]): AgentRequest {
  return ownEdits(card, edits).at(-1)?.request ?? card.request;
}

/** Since when a card waits: its sender can close it and ask anew, and what was answered before doesn't count then. */
export function waitsSince(card: RequestCard, edits?: readonly RequestCardEdit[]): number {
  const changes = ownEdits(card, edits);
  const closing = changes.findLastIndex(({ request }) => request.state !== "waiting");
  return closing === -1 ? 0 : ((changes[closing + 1] ?? changes[closing])?.timestamp ?? 0);
}

/** Those that count, oldest first. */
function ownEdits({ sender, roomId, timestamp }: RequestCard, edits: readonly RequestCardEdit[] = []) {
  return edits
    .filter((edit) => edit.sender === sender && edit.roomId === roomId && edit.timestamp >= timestamp)
    .toSorted((one, other) => one.timestamp - other.timestamp);
}

/** What a card asked at some moment. */
export function requestAt(card: RequestCard, edits: readonly RequestCardEdit[] = [], time: number): AgentRequest {
  return currentRequest(
    card,
    edits.filter(({ timestamp }) => timestamp <= time),
  );
}

const idOf = ({ roomId, request }: RequestCard): string => `${request.id} ${roomId}`;

let sorted: { cards: RequestCards["cards"]; byId: ReadonlyMap<string, readonly RequestCard[]> } | undefined;

/** Asked for every card that shows, whenever any card changes. */
function cardsById(cards: RequestCards["cards"]): ReadonlyMap<string, readonly RequestCard[]> {
  if (sorted?.cards === cards) return sorted.byId;
  const byId = new Map<string, RequestCard[]>();
  for (const card of Object.values(cards)) {
    const sameId = byId.get(idOf(card));
    if (sameId) sameId.push(card);
    else byId.set(idOf(card), [card]);
  }
  sorted = { cards, byId };
  return byId;
}

import { type MatrixClient, MatrixError, type MatrixEvent } from "matrix-js-sdk";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { repeatPassing } from "../../../app/waiting/repeatPassing.ts";
import { useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { listWaitingCards, resolveRequestCard } from "../../../model/cards/waitingCards.ts";
import { followWaiting } from "../../waiting/followWaiting.ts";
import { isRoomJoined } from "./fileCardEvent.ts";

/** Finds the cards that wait for the user, and gives them to `file`. */
export function followWaitingCards(client: MatrixClient, file: (event: MatrixEvent) => void) {
  const gone = new Set<string>();
  const underWay = new Map<string, Promise<void>>();

  /** The server still gives out what was asked in a chat that the user has left. Its decryption may have filed it. */
  function take(event: MatrixEvent): void {
    const roomId = event.getRoomId() ?? "";
    if (isRoomJoined(client, roomId, false)) file(event);
    else useRequestCardsStore.getState().dropRoom(roomId);
  }

  /** A card can have been changed many times. */
  function lookUp(eventId: string, roomId: string): Promise<void> {
    const lookup = underWay.get(eventId) ?? fetchCard(eventId, roomId).finally(() => underWay.delete(eventId));
    underWay.set(eventId, lookup);
    return lookup;
  }

  async function fetchCard(eventId: string, roomId: string): Promise<void> {
    if (gone.has(eventId) || useRequestCardsStore.getState().cards[eventId]) return;
    try {
      const raw = await repeatPassing(() => client.fetchRoomEvent(roomId, eventId));
      if (raw.unsigned?.redacted_because) gone.add(eventId);
      else take(await toClearEvent(client, roomId, raw));
    } catch (error) {
      if (error instanceof MatrixError && (error.httpStatus === 403 || error.httpStatus === 404)) gone.add(eventId);
      else console.warn("[Agent request] Couldn't look up what waits:", error);
    }
  }

  const waiting = followWaiting(client, {
    kind: "cards",
    store: useRequestCardsStore,
    list() {
      const waiting = listWaitingCards(useRequestCardsStore.getState(), client.getSafeUserId(), Date.now(), true);
      return Object.fromEntries(waiting.map(({ card }) => [card.eventId, card.roomId]));
    },
    /** An answer of the user can still fail to go out: only the agent or the clock ends a card. */
    isOver(eventId) {
      const view = resolveRequestCard(useRequestCardsStore.getState(), eventId, Date.now());
      return gone.has(eventId) || Boolean(view && view.state !== "waiting" && !view.pendingAnswer);
    },
    lookUp,
    take,
  });
  return { ...waiting, lookUp };
}

/*
 * Brings one card up to date with the server: drops it if it is gone, else files its newest edits.
 * The result tells the caller whether asking again can help.
 */
import { Direction, type IEvent, type MatrixClient, MatrixError, RelationType } from "matrix-js-sdk";
import { isUnreadable } from "../../../app/client/events/decryptLoaded.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { type RequestCard, useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { indexRequestCardEvent, isRoomJoined } from "./fileCardEvent.ts";

const NEWEST_EDITS = { dir: Direction.Backward, limit: 10 };

type EditsLookup = "done" | "unreadable" | "failed" | "gone";

/** Asks the server what has become of a card: its agent may have closed or deleted it while this device wasn't there. */
export async function fetchRequestCardEdits(client: MatrixClient, card: RequestCard): Promise<EditsLookup> {
  const { roomId, eventId } = card;
  const { markChecked, dropCard, dropRoom } = useRequestCardsStore.getState();
  let edits: Partial<IEvent>[];
  try {
    // If either call fails, both results are lost and the catch below decides.
    const [sent, { chunk }] = await Promise.all([
      client.fetchRoomEvent(roomId, eventId),
      client.fetchRelations(roomId, eventId, RelationType.Replace, null, NEWEST_EDITS),
    ]);
    if (sent.unsigned?.redacted_because) {
      dropCard(eventId);
      return "gone";
    }
    edits = chunk;
  } catch (error) {
    if (!(error instanceof MatrixError) || (error.httpStatus !== 403 && error.httpStatus !== 404)) {
      // Marked all the same, so that a failing server doesn't keep the card out of the user's
      // list.
      markChecked(eventId);
      return "failed";
    }
    // With false as fallback, a room the client doesn't know counts as left, and all its cards go.
    if (isRoomJoined(client, roomId, false)) dropCard(eventId);
    else dropRoom(roomId);
    return "gone";
  }

  let unreadable = false;
  for (const raw of edits) {
    const edit = await toClearEvent(client, roomId, raw);
    // A deleted one stays encrypted, and says nothing.
    if (isUnreadable(edit) && !edit.isRedacted()) unreadable = true;
    else indexRequestCardEvent(client, edit);
  }
  // A card with an unreadable edit stays unmarked and hidden, as that edit may have closed it;
  // lookUpWaitingCards asks again after a pause.
  if (!unreadable) markChecked(eventId);
  return unreadable ? "unreadable" : "done";
}

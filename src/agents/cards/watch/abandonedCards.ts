import { KnownMembership, type MatrixClient, type RoomState, RoomStateEvent } from "matrix-js-sdk";
import { type RequestCard, useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";

/** Keeps note of whose senders have left the chat, as an agent does when it is deleted: no edit ever closes their cards. */
export function followAbandonedCards(client: MatrixClient): () => void {
  const { getState, subscribe } = useRequestCardsStore;
  const look = (card: RequestCard) => getState().setAbandoned(card.eventId, hasLeft(client, card));
  const onState = ({ roomId }: RoomState) => {
    for (const card of Object.values(getState().cards)) if (card.roomId === roomId) look(card);
  };
  client.on(RoomStateEvent.Update, onState);
  const stopFollowing = subscribe(({ cards }, { cards: known }) => {
    if (cards !== known) for (const card of Object.values(cards)) if (!known[card.eventId]) look(card);
  });
  return () => {
    client.off(RoomStateEvent.Update, onState);
    stopFollowing();
  };
}

function hasLeft(client: MatrixClient, { roomId, sender }: RequestCard): boolean {
  const room = client.getRoom(roomId);
  const membership = room?.getMember(sender)?.membership;
  if (membership) return membership === KnownMembership.Leave || membership === KnownMembership.Ban;
  // Whoever isn't known may be there until all are loaded.
  return room?.membersLoaded() === true;
}

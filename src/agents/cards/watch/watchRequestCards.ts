import {
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { waitForInitialSync } from "../../../app/client/waitForInitialSync.ts";
import { onVisibleOrOnline } from "../../../app/waiting/onVisibleOrOnline.ts";
import { useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { followThreads } from "../../threads/followThreads.ts";
import { fetchNotifiedMessages } from "../../threads/notifiedMessages.ts";
import { isUndecrypted } from "../../threads/threadEvent.ts";
import { unmatchedRequestAnswers } from "../typedAnswers.ts";
import { followAbandonedCards } from "./abandonedCards.ts";
import { indexRequestCardEvent } from "./fileCardEvent.ts";
import { lookUpWaitingCards } from "./lookUpCards.ts";
import { noteWaitingCards } from "./notedCards.ts";

/** Fills the store of cards: from what the client holds, then from all that it hears and decrypts. */
export function watchRequestCards(client: MatrixClient): () => void {
  const { reset, dropCard, dropRoom } = useRequestCardsStore.getState();
  reset();
  unmatchedRequestAnswers.length = 0;

  let stopped = false;

  function file(event: MatrixEvent): void {
    const deletedId = redactionTargetId(event);
    if (deletedId) dropCard(deletedId);
    else indexRequestCardEvent(client, event);
  }
  const onTimeline = (event: MatrixEvent, _room: unknown, toStart: boolean | undefined, removed: boolean) => {
    if (removed) return;
    file(event);
    // The client leaves encrypted what was read on another device, where it may have been answered too.
    const isOwnNews = !toStart && event.getSender() === client.getUserId() && isUndecrypted(event);
    if (isOwnNews) void client.decryptEventIfNeeded(event).then(() => !stopped && file(event));
  };
  const fileRoom = (room: Room) => room.getLiveTimeline().getEvents().forEach(file);
  const onMembership = (room: Room, membership: string) => {
    if (membership !== KnownMembership.Join) return dropRoom(room.roomId);
    // Whoever comes back finds again what waits there.
    fileRoom(room);
    lookups.startOver();
    void notes.recall();
  };

  /** A request that the sync has left out waits all the same. */
  function catchUp(): void {
    fetchNotifiedMessages(client)
      .then((events) => !stopped && events.forEach(file))
      // The next gap asks again, and so does the next start.
      .catch((error: unknown) => console.warn("[Agent request] Couldn't read the notifications:", error));
    void notes.recall();
  }

  const stopFollowingAbandoned = followAbandonedCards(client);
  client.getRooms().forEach(fileRoom);
  const lookups = lookUpWaitingCards(client);
  const notes = noteWaitingCards(client, file);
  const stopLooking = onVisibleOrOnline(lookups.startOver);
  client.on(RoomEvent.Timeline, onTimeline).on(MatrixEventEvent.Decrypted, file);
  client.on(RoomEvent.MyMembership, onMembership).on(RoomEvent.TimelineReset, lookups.startOver);
  const stopFollowing = followThreads(client, { onGaps: catchUp });
  waitForInitialSync(client).then(catchUp, () => undefined);
  return () => {
    stopped = true;
    stopFollowing();
    stopFollowingAbandoned();
    client.off(RoomEvent.Timeline, onTimeline).off(MatrixEventEvent.Decrypted, file);
    client.off(RoomEvent.MyMembership, onMembership).off(RoomEvent.TimelineReset, lookups.startOver);
    stopLooking();
    lookups.stop();
    notes.stop();
  };
}

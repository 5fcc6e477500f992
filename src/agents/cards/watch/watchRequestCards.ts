/*
 * Connects a client's events to the store of request cards. Whatever is held, heard, decrypted or
 * looked up by followWaitingCards goes through one function, file, which drops deleted cards and
 * indexes the rest. Look-ups for cards beyond the timeline start over when the app is visible or
 * online again, when a timeline is reset and when the user rejoins a room. The returned function
 * ends all of this.
 */
import {
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { editedEventId, redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { onVisibleOrOnline } from "../../../app/waiting/onVisibleOrOnline.ts";
import { parseAgentRequest } from "../../../model/cards/agentRequest.ts";
import { useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { isUndecrypted } from "../../threads/threadEvent.ts";
import { unmatchedRequestAnswers } from "../typedAnswers.ts";
import { followAbandonedCards } from "./abandonedCards.ts";
import { indexRequestCardEvent } from "./fileCardEvent.ts";
import { followWaitingCards } from "./followWaitingCards.ts";
import { lookUpWaitingCards } from "./lookUpCards.ts";

/** Fills the store of cards: from what the client holds, then from all that it hears and decrypts. */
export function watchRequestCards(client: MatrixClient): () => void {
  const { reset, dropCard, dropRoom } = useRequestCardsStore.getState();
  reset();
  // Emptied in place, because other modules hold the same array.
  unmatchedRequestAnswers.length = 0;

  // Decryption can end after the watcher was stopped. This flag keeps such late events out of the
  // store.
  let stopped = false;

  function file(event: MatrixEvent): void {
    if (stopped) return;
    const deletedId = redactionTargetId(event);
    if (deletedId) return dropCard(deletedId);
    indexRequestCardEvent(client, event);
    const editedId = editedEventId(event);
    // Its card may stand before all that is at hand.
    if (editedId && asksAnew(event)) void waiting.lookUp(editedId, event.getRoomId() ?? "");
  }
  const onTimeline = (event: MatrixEvent, _room: unknown, toStart: boolean | undefined, removed: boolean) => {
    // The timeline also reports events that are taken out of it; those are no news.
    if (removed) return;
    file(event);
    // The client leaves encrypted what was read on another device, where it may have been answered too.
    const isOwnNews = !toStart && event.getSender() === client.getUserId() && isUndecrypted(event);
    // The event was filed once while encrypted and is filed again when readable. The Decrypted
    // listener may bring it too, so filing has to bear repeats.
    if (isOwnNews) void client.decryptEventIfNeeded(event).then(() => file(event));
  };
  const fileRoom = (room: Room) => room.getLiveTimeline().getEvents().forEach(file);
  const onMembership = (room: Room, membership: string) => {
    // Every membership but "join" clears the room, an invitation or a ban as much as leaving.
    if (membership !== KnownMembership.Join) return dropRoom(room.roomId);
    // Whoever comes back finds again what waits there.
    fileRoom(room);
    lookups.startOver();
    void waiting.recall();
  };

  const stopFollowingAbandoned = followAbandonedCards(client);
  // Has to stand before the rooms are filed: a held edit that asks anew makes file use `waiting`,
  // which would throw if it weren't set yet.
  const waiting = followWaitingCards(client, file);
  client.getRooms().forEach(fileRoom);
  const lookups = lookUpWaitingCards(client);
  const stopLooking = onVisibleOrOnline(lookups.startOver);
  // Both `on` and `off` need the same function objects, so a listener wrapped in a new arrow
  // function here would never be removed.
  client.on(RoomEvent.Timeline, onTimeline).on(MatrixEventEvent.Decrypted, file);
  client.on(RoomEvent.MyMembership, onMembership).on(RoomEvent.TimelineReset, lookups.startOver);
  return () => {
    stopped = true;
    stopFollowingAbandoned();
    client.off(RoomEvent.Timeline, onTimeline).off(MatrixEventEvent.Decrypted, file);
    client.off(RoomEvent.MyMembership, onMembership).off(RoomEvent.TimelineReset, lookups.startOver);
    stopLooking();
    lookups.stop();
    waiting.stop();
  };
}

/**
 * Reads the new request from the edit itself. One that can't be parsed gives undefined and counts
 * as no, as does an edit to any other state, so only a reopened card costs a look-up.
 */
const asksAnew = (edit: MatrixEvent): boolean =>
  parseAgentRequest(readContent(edit.getOriginalContent())["m.new_content"])?.state === "waiting";

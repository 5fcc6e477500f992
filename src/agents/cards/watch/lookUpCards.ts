import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { isLineLost } from "../../../app/client/onLineBack.ts";
import { waitForInitialSync } from "../../../app/client/waitForInitialSync.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { type RequestCard, useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { listWaitingCards } from "../../../model/cards/waitingCards.ts";
import { isUndecrypted } from "../../threads/threadEvent.ts";
import { fetchRequestCardEdits } from "./fetchCardEdits.ts";
import { fileAnswersTo } from "./fileCardEvent.ts";
import { ownMessagesSince } from "./ownMessagesSince.ts";

/** The first wait for an edit's key. Each further one takes twice as long. */
const KEY_WAIT_MS = 1000;
const KEY_WAITS = 5;

interface CardLookups {
  /** For when this device may have missed something. */
  startOver(): void;
  stop(): void;
}

/** Finds out what has become of the cards that wait for the user, once for each, and readies their rooms for the answer. */
export function lookUpWaitingCards(client: MatrixClient): CardLookups {
  const started = new Set<string>();
  const prepared = new Set<string>();
  const ending = new AbortController();
  /** The kept rooms don't know who has left since, nor what was answered elsewhere. Without a line they are all there is. */
  const roomsCurrent = waitForInitialSync(client, { watched: true }).catch(() => undefined);
  let scheduled = false;

  function lookAtAll(): void {
    scheduled = false;
    const me = useSessionStore.getState().userId;
    if (ending.signal.aborted || !me) return;
    for (const { card } of listWaitingCards(useRequestCardsStore.getState(), me, Date.now())) {
      if (!started.has(card.eventId)) void lookUp(card);
      if (!prepared.has(card.eventId)) prepareAnswer(card);
    }
  }

  /** Cards come by the hundred when a client starts. */
  function soon(): void {
    if (!scheduled) queueMicrotask(lookAtAll);
    scheduled = true;
  }

  async function lookUp(card: RequestCard): Promise<void> {
    started.add(card.eventId);
    await roomsCurrent;
    if (ending.signal.aborted) return;
    const own = await readOwnMessages(card);
    if (!own) started.delete(card.eventId);
    for (let waits = 0; !ending.signal.aborted; waits += 1) {
      if (own) fileAnswersTo(client, card, own);
      const waitsForAnswer = waits < KEY_WAITS && own?.some(isUndecrypted);
      const result = waitsForAnswer ? "unreadable" : await fetchRequestCardEdits(client, card);
      if (result === "failed") started.delete(card.eventId);
      if (result !== "unreadable") return;
      if (waits === KEY_WAITS) return useRequestCardsStore.getState().markChecked(card.eventId);
      await pause(KEY_WAIT_MS * 2 ** waits);
    }
  }

  /** Nothing when the server can't be asked. */
  async function readOwnMessages(card: RequestCard): Promise<readonly MatrixEvent[] | undefined> {
    const room = client.getRoom(card.roomId);
    if (!room) return [];
    try {
      return await ownMessagesSince(client, room, card);
    } catch (error) {
      console.warn("[Agent request] Couldn't look for earlier answers:", error);
      return undefined;
    }
  }

  /** So that the answer needn't wait until the room's members have the key to it. */
  function prepareAnswer({ roomId, eventId }: RequestCard): void {
    const room = client.getRoom(roomId);
    if (!room || isLineLost()) return;
    prepared.add(eventId);
    // The client itself would leave a failure to load them uncaught.
    room.loadMembersIfNeeded().then(
      () => client.getCrypto()?.prepareToEncrypt(room),
      () => prepared.delete(eventId),
    );
  }

  const stopFollowing = useRequestCardsStore.subscribe(soon);
  soon();
  return {
    startOver() {
      started.clear();
      soon();
    },
    stop() {
      ending.abort();
      stopFollowing();
    },
  };
}

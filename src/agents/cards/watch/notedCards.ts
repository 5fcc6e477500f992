import { ClientEvent, type MatrixClient, MatrixError, type MatrixEvent } from "matrix-js-sdk";
import { changeAccountData } from "../../../app/client/changeAccountData.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { waitForBackgroundFetchGate } from "../../../app/waiting/backgroundFetchGate.ts";
import { repeatPassing } from "../../../app/waiting/repeatPassing.ts";
import { useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { listWaitingCards, resolveRequestCard } from "../../../model/cards/waitingCards.ts";

const NOTED_CARDS_EVENT_TYPE = "com.wyndlark.waiting_requests";
/** Anybody can ask for something, and a start looks each of them up. */
const NOTED_LIMIT = 100;

/** The rooms, by the event IDs of their cards. */
type NotedCards = Readonly<Record<string, string>>;

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [NOTED_CARDS_EVENT_TYPE]: { cards: NotedCards };
  }
}

interface CardNotes {
  /** Files the noted cards that this device lacks. */
  recall(): Promise<void>;
  stop(): void;
}

/**
 * Notes in the account which cards wait for the user. Neither the sync nor the notifications lead to one that was read a
 * while ago, so that a new page or another device would never hear of it.
 */
export function noteWaitingCards(client: MatrixClient, file: (event: MatrixEvent) => void): CardNotes {
  const gone = new Set<string>();
  let stopped = false;
  let planned = false;
  let noting = Promise.resolve();

  function readNotes(): NotedCards {
    return parseNotes(client.getAccountData(NOTED_CARDS_EVENT_TYPE)?.getContent());
  }

  /** An answer of the user can still fail to go out: only the agent or the clock ends a card. */
  function isOver(eventId: string): boolean {
    const view = resolveRequestCard(useRequestCardsStore.getState(), eventId, Date.now());
    return gone.has(eventId) || Boolean(view && view.state !== "waiting" && !view.pendingAnswer);
  }

  /**
   * The notes as they should be, or nothing to leave them. What is over goes only along with something new, or when a device
   * starts: two that disagree about it would write for ever.
   */
  function updateNotes(notes: NotedCards, tidy: boolean): { cards: NotedCards } | undefined {
    const left = Object.entries(notes).filter(([eventId]) => !isOver(eventId));
    const waiting = listWaitingCards(useRequestCardsStore.getState(), client.getSafeUserId(), Date.now(), true);
    const added = waiting
      .filter(({ card }) => !notes[card.eventId])
      .slice(0, Math.max(0, NOTED_LIMIT - left.length))
      .map(({ card }) => [card.eventId, card.roomId] as const);
    const isTidy = !tidy || left.length === Object.keys(notes).length;
    return added.length === 0 && isTidy ? undefined : { cards: Object.fromEntries([...left, ...added]) };
  }

  async function note(tidy: boolean): Promise<void> {
    if (stopped || !updateNotes(readNotes(), tidy)) return;
    try {
      await changeAccountData(client, NOTED_CARDS_EVENT_TYPE, (content) => updateNotes(parseNotes(content), tidy));
    } catch (error) {
      // The next card brings another try.
      console.warn("[Agent request] Couldn't note what waits:", error);
    }
  }

  /** Cards come by the hundred when a client starts. */
  function noteSoon(): void {
    if (planned) return;
    planned = true;
    noting = noting.then(() => {
      planned = false;
      return note(false);
    });
  }

  async function lookUp(eventId: string, roomId: string): Promise<void> {
    try {
      const raw = await repeatPassing(() => client.fetchRoomEvent(roomId, eventId));
      if (raw.unsigned?.redacted_because) gone.add(eventId);
      else if (!stopped) file(await toClearEvent(client, roomId, raw));
    } catch (error) {
      if (error instanceof MatrixError && (error.httpStatus === 403 || error.httpStatus === 404)) gone.add(eventId);
      else console.warn("[Agent request] Couldn't look up what waits:", error);
    }
  }

  async function recall(): Promise<void> {
    await waitForBackgroundFetchGate();
    for (const [eventId, roomId] of Object.entries(readNotes())) {
      const isKnown = gone.has(eventId) || useRequestCardsStore.getState().cards[eventId];
      if (!stopped && !isKnown) await lookUp(eventId, roomId);
    }
    await note(true);
  }

  // Another device may have written its notes over this one's.
  const onAccountData = (event: MatrixEvent) => {
    if (event.getType() === NOTED_CARDS_EVENT_TYPE) noteSoon();
  };
  client.on(ClientEvent.AccountData, onAccountData);
  const stopFollowing = useRequestCardsStore.subscribe(noteSoon);
  return {
    recall,
    stop() {
      stopped = true;
      stopFollowing();
      client.off(ClientEvent.AccountData, onAccountData);
    },
  };
}

/** Any client of the user writes this record. */
function parseNotes(content: unknown): NotedCards {
  if (!isRecord(content) || !isRecord(content.cards)) return {};
  const cards = Object.entries(content.cards);
  return Object.fromEntries(cards.filter((card): card is [string, string] => typeof card[1] === "string"));
}

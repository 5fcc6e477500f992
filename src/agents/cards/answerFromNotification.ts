import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { fetchOwnMessages } from "../../app/client/events/fetchOwnMessages.ts";
import { canSendTo } from "../../app/client/sending/clientFor.ts";
import { sendMessageOrCancel } from "../../app/client/sending/pendingEvents.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { pause } from "../../app/waiting/pause.ts";
import type { RequestAnswer } from "../../model/cards/agentRequest.ts";
import { type RequestCard, useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";
import { resolveRequestCard } from "../../model/cards/waitingCards.ts";
import { isUndecrypted } from "../threads/threadEvent.ts";
import { tryToAnswer } from "./answerAttemptsStore.ts";
import { buildRequestResponse } from "./answerCard.ts";
import { getInReplyToId, parseResponseContent } from "./readResponse.ts";
import { fetchRequestCardEdits } from "./watch/fetchCardEdits.ts";
import { fileAnswersTo } from "./watch/fileCardEvent.ts";

const CARD_WAIT_MS = 120_000;
const EARLY_WAIT_MS = 10_000;
const EARLY_STEP_MS = 100;

/** What a notification knows of its card, which may take long to load after a start. */
interface EarlyAnswerTarget {
  roomId: string;
  requestId: string;
  /** Empty for a card outside of threads. */
  threadId: string;
}

/** The cards whose answer is being given. */
const underWay = new Set<string>();

/**
 * For a button of a card's notification, whose tap may have started the app. A card that no longer waits is left alone, and
 * one whose answer couldn't be sent says so. Of two quick taps the first counts.
 */
export async function answerRequestFromNotification(
  cardEventId: string,
  answer: RequestAnswer,
  timeoutMs = CARD_WAIT_MS,
  target?: EarlyAnswerTarget,
): Promise<void> {
  if (underWay.has(cardEventId)) return;
  underWay.add(cardEventId);
  try {
    if (target?.requestId && (await answerRequestEarly(cardEventId, answer, target))) return;
    await untilFiled(cardEventId, timeoutMs);
    await answerIfWaiting(cardEventId, answer);
  } finally {
    underWay.delete(cardEventId);
  }
}

async function answerIfWaiting(cardEventId: string, answer: RequestAnswer): Promise<void> {
  const read = () => resolveRequestCard(useRequestCardsStore.getState(), cardEventId, Date.now());
  const client = getClient();
  const card = read()?.card;
  if (!client || !card || (await isSettledElsewhere(client, card))) return;
  const view = read();
  if (view?.state === "waiting" && !view.isCopy) await tryToAnswer(card, answer);
}

/**
 * Files what has become of a card while the app slept. Answers whether the user has replied to it in a way that this
 * device can't read yet: rather no answer than a second one.
 */
async function isSettledElsewhere(client: MatrixClient, card: RequestCard): Promise<boolean> {
  const [own] = await Promise.all([readOwnMessages(client, card.roomId), fetchRequestCardEdits(client, card)]);
  fileAnswersTo(client, card, own);
  return own.some((event) => isUndecrypted(event) && isReplyTo(event, card.eventId));
}

/** The latest, from the server: the sync can be hours behind. None when it can't be asked, as the sending then tells. */
async function readOwnMessages(client: MatrixClient, roomId: string): Promise<MatrixEvent[]> {
  try {
    return (await fetchOwnMessages(client, roomId, undefined)).events;
  } catch (error) {
    console.warn("[Agent request] Couldn't look for another answer:", error);
    return [];
  }
}

/** Also tells for a message that can't be read. */
const isReplyTo = (event: MatrixEvent, eventId: string): boolean => getInReplyToId(event.getWireContent()) === eventId;

/** Answers without the card, as soon as messages can be sent to its room. False leaves it to the card itself. */
async function answerRequestEarly(
  cardEventId: string,
  answer: RequestAnswer,
  { roomId, requestId, threadId }: EarlyAnswerTarget,
  timeoutMs = EARLY_WAIT_MS,
): Promise<boolean> {
  const { setAnswer } = useRequestCardsStore.getState();
  for (const deadline = Date.now() + timeoutMs; Date.now() <= deadline; await pause(EARLY_STEP_MS)) {
    if (isKnown(cardEventId, roomId, requestId)) return false;
    const client = getClient();
    if (!client || !canSendTo(client, roomId)) continue;
    const own = await readOwnMessages(client, roomId);
    if (own.some((event) => isReplyTo(event, cardEventId) || answersRequest(event, requestId))) return false;
    setAnswer(cardEventId, answer);
    try {
      const response = buildRequestResponse({ id: requestId }, cardEventId, answer, threadId || undefined);
      await sendMessageOrCancel(client, roomId, response);
      return true;
    } catch (error) {
      console.error("[Agent request] Early answer failed:", error);
      setAnswer(cardEventId, null);
      return false;
    }
  }
  return false;
}

const answersRequest = (event: MatrixEvent, requestId: string): boolean =>
  parseResponseContent(event.getOriginalContent())?.requestId === requestId;

/** With another card of that ID on file, only the card itself tells whether it may be answered. */
function isKnown(cardEventId: string, roomId: string, requestId: string): boolean {
  const cards = Object.values(useRequestCardsStore.getState().cards);
  return cards.some(
    (card) => card.eventId === cardEventId || (card.roomId === roomId && card.request.id === requestId),
  );
}

async function untilFiled(cardEventId: string, timeoutMs: number): Promise<void> {
  await new Promise<void>((resolve) => {
    const stops = [useRequestCardsStore.subscribe(check), useSessionStore.subscribe(check)];
    const timer = setTimeout(finish, timeoutMs);
    function finish(): void {
      clearTimeout(timer);
      for (const stop of stops) stop();
      resolve();
    }
    function check(): void {
      const { clientReady, cryptoReady } = useSessionStore.getState();
      if (clientReady && cryptoReady && useRequestCardsStore.getState().cards[cardEventId]) finish();
    }
    check();
  });
}

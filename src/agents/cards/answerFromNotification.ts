import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { sendMessageOrCancel } from "../../app/client/sending/pendingEvents.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { pause } from "../../app/waiting/pause.ts";
import type { RequestAnswer } from "../../model/cards/agentRequest.ts";
import { useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";
import { resolveRequestCard } from "../../model/cards/waitingCards.ts";
import { tryToAnswer } from "./answerAttemptsStore.ts";
import { buildRequestResponse } from "./answerCard.ts";

const CARD_WAIT_MS = 120_000;
const EARLY_WAIT_MS = 10_000;
const EARLY_STEP_MS = 100;

/** What a notification knows of its card, which may take long to load after a start. */
export interface EarlyAnswerTarget {
  roomId: string;
  requestId: string;
  /** Empty for a card outside of threads. */
  threadId: string;
}

/**
 * For a button of a card's notification, whose tap may have started the app. A card that no longer waits is left alone, and
 * one whose answer couldn't be sent says so.
 */
export async function answerRequestFromNotification(
  cardEventId: string,
  answer: RequestAnswer,
  timeoutMs = CARD_WAIT_MS,
  target?: EarlyAnswerTarget,
): Promise<void> {
  if (target?.requestId && (await answerRequestEarly(cardEventId, answer, target))) return;
  await untilFiled(cardEventId, timeoutMs);
  const view = resolveRequestCard(useRequestCardsStore.getState(), cardEventId, Date.now());
  if (view?.state === "waiting" && !view.isCopy) await tryToAnswer(view.card, answer);
}

/** Answers without the card, as soon as messages can be sent to its room. False leaves it to the card itself. */
export async function answerRequestEarly(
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

/** With another card of that ID on file, only the card itself tells whether it may be answered. */
function isKnown(cardEventId: string, roomId: string, requestId: string): boolean {
  const cards = Object.values(useRequestCardsStore.getState().cards);
  return cards.some(
    (card) => card.eventId === cardEventId || (card.roomId === roomId && card.request.id === requestId),
  );
}

function canSendTo(client: MatrixClient, roomId: string): boolean {
  return client.clientRunning && Boolean(client.getCrypto() && client.getRoom(roomId));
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

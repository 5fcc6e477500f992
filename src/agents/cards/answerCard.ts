import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { findOnServer } from "../../app/client/sending/findOnServer.ts";
import { isRefusal } from "../../app/client/sending/isRefusal.ts";
import { messageSend, sendOrCancel } from "../../app/client/sending/pendingEvents.ts";
import { type AgentRequest, REQUEST_RESPONSE_CONTENT_KEY, type RequestAnswer } from "../../model/cards/agentRequest.ts";
import { waitsSince } from "../../model/cards/copiedCards.ts";
import { notePassedCard } from "../../model/cards/passedCards.ts";
import { type RequestCard, useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";

interface TriedAnswer {
  txnId: string;
  answer: RequestAnswer;
  /** A card can ask anew: this tells for which question it was. */
  askedAt: number;
}

/** By the event ID of their card: answers that may have arrived, though no word of it came back. */
const unconfirmed = new Map<string, TriedAnswer>();

const askedAtOf = (card: RequestCard): number => waitsSince(card, useRequestCardsStore.getState().edits[card.eventId]);

/** The card shows as answered at once, so a second tap finds nothing to answer; if the sending fails, it waits again. */
export async function answerRequestCard(card: RequestCard, answer: RequestAnswer): Promise<void> {
  const { setAnswer } = useRequestCardsStore.getState();
  setAnswer(card.eventId, answer);
  try {
    const client = await clientFor(card.roomId);
    const earlier = await findEarlierAnswer(client, card);
    if (earlier) setAnswer(card.eventId, earlier);
    else await sendAnswer(client, card, answer);
    unconfirmed.delete(card.eventId);
  } catch (error) {
    if (isRefusal(error)) unconfirmed.delete(card.eventId);
    setAnswer(card.eventId, null);
    throw error;
  }
}

/** The agent goes by the first answer that it gets, also where the user was told that it couldn't be sent. */
async function findEarlierAnswer(client: MatrixClient, card: RequestCard): Promise<RequestAnswer | undefined> {
  const tried = unconfirmed.get(card.eventId);
  if (tried?.askedAt !== askedAtOf(card)) return undefined;
  return (await findOnServer(client, card.roomId, tried.txnId)) ? tried.answer : undefined;
}

async function sendAnswer(client: MatrixClient, card: RequestCard, answer: RequestAnswer): Promise<void> {
  const { eventId, roomId, request, threadId } = card;
  const askedAt = askedAtOf(card);
  const send = messageSend(client, roomId, buildRequestResponse(request, eventId, answer, threadId));
  await sendOrCancel(client, roomId, (txnId) => {
    unconfirmed.set(eventId, { txnId, answer, askedAt });
    return send(txnId);
  });
}

/** Leaves the decision to the agent. */
export async function passRequestCard(card: RequestCard): Promise<void> {
  const userId = getClient()?.getUserId();
  await answerRequestCard(card, "pass");
  if (userId) notePassedCard(userId, card.eventId);
}

/** The message that answers a card. Its body says the same in the form in which a person would type it. */
export function buildRequestResponse(
  { id }: Pick<AgentRequest, "id">,
  cardEventId: string,
  answer: RequestAnswer,
  threadId?: string,
) {
  const thread = threadId ? { rel_type: "m.thread", event_id: threadId, is_falling_back: false } : {};
  return {
    msgtype: "m.text",
    body: answerBody(id, answer),
    "m.relates_to": { ...thread, "m.in_reply_to": { event_id: cardEventId } },
    [REQUEST_RESPONSE_CONTENT_KEY]: { v: 1, request_id: id, ...(typeof answer === "string" ? { answer } : answer) },
  };
}

function answerBody(id: string, answer: RequestAnswer): string {
  if (answer === "pass") return `Passed (${id})`;
  if (typeof answer === "string") return `${answer === "allow" ? "yes" : "no"} ${id}`;
  if ("choice" in answer) return `${answer.choice + 1} ${id}`;
  // An agent that reads only the body would take lines with a ">" for a quote of its question, and drop them.
  return `${id}: ${answer.text.replaceAll("\n>", "\n >")}`;
}

import { useEffect, useState } from "react";
import { create } from "zustand";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";
import type { RequestAnswer } from "../../model/cards/agentRequest.ts";
import { type RequestCard, useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";
import { resolveRequestCard } from "../../model/cards/waitingCards.ts";
import { getDraft, onDraftElsewhere, saveDraft } from "../../model/unsent/drafts.ts";
import { answerRequestCard, passRequestCard } from "./answerCard.ts";

/** By the event ID of the card. */
interface AnswerAttempts {
  /** What the user last tried, and couldn't. */
  failed: Readonly<Record<string, "answer" | "pass">>;
  /** What they have typed as their answer. */
  typed: Readonly<Record<string, string>>;
}

/**
 * A card counts as answered while its answer is on the way, and so leaves the page of waiting cards with all that its
 * view held. What the user is to find there when it comes back stands here.
 */
export const useAnswerAttemptsStore = create<AnswerAttempts>()(() => ({ failed: {}, typed: {} }));

const draftOf = (cardEventId: string) => [useSessionStore.getState().userId ?? "", `${cardEventId} answer`] as const;

/** Also outlives the page, as what is written in a composer does. */
export function typeAnswer(cardEventId: string, text: string): void {
  showTyped(cardEventId, text);
  saveDraft(...draftOf(cardEventId), { text, mentions: [] });
}

function showTyped(cardEventId: string, text: string): void {
  useAnswerAttemptsStore.setState(({ typed }) => ({ typed: { ...typed, [cardEventId]: text } }));
}

const keptAnswer = (cardEventId: string): string => getDraft(...draftOf(cardEventId))?.text ?? "";

export function useTypedAnswer(cardEventId: string): string {
  const [kept] = useState(() => keptAnswer(cardEventId));
  useEffect(
    () => onDraftElsewhere(...draftOf(cardEventId), () => showTyped(cardEventId, keptAnswer(cardEventId))),
    [cardEventId],
  );
  return useAnswerAttemptsStore(({ typed }) => typed[cardEventId] ?? kept);
}

/** Never fails: the card says when it couldn't be done. */
export async function tryToAnswer(card: RequestCard, answer: RequestAnswer): Promise<void> {
  const { eventId } = card;
  useAnswerAttemptsStore.setState(({ failed }) => ({ failed: withoutKey(failed, eventId) }));
  // A row can be quicker than the filing of its card.
  useRequestCardsStore.getState().addCard(card);
  if (resolveRequestCard(useRequestCardsStore.getState(), eventId, Date.now())?.state !== "waiting") {
    // Its time ran out under the finger. The views only need to look at the clock: it says that nobody answered.
    return useRequestCardsStore.setState({});
  }
  try {
    await (answer === "pass" ? passRequestCard(card) : answerRequestCard(card, answer));
    typeAnswer(eventId, "");
  } catch {
    const attempt = answer === "pass" ? "pass" : "answer";
    useAnswerAttemptsStore.setState(({ failed }) => ({ failed: { ...failed, [eventId]: attempt } }));
  }
}

import { create } from "zustand";
import { withoutKey } from "../../app/values/withoutKey.ts";
import type { AgentRequest, RequestAnswer } from "./agentRequest.ts";

export interface RequestCardEdit {
  eventId: string;
  roomId: string;
  sender: string;
  timestamp: number;
  request: AgentRequest;
}

/** A card as it was first posted. */
export interface RequestCard extends RequestCardEdit {
  threadId?: string;
}

/** All by the event ID of the card. */
export interface RequestCards {
  cards: Readonly<Record<string, RequestCard>>;
  /** In the order in which they came; some may be here before their card. */
  edits: Readonly<Record<string, readonly RequestCardEdit[]>>;
  /** The user's own answers, which the agent may not have confirmed yet. */
  answers: Readonly<Record<string, RequestAnswer>>;
  /** When they gave them. */
  answeredAt: Readonly<Record<string, number>>;
  /** The server has been asked for this card's edits. */
  checked: Readonly<Record<string, true>>;
  /** Whoever asked has left the chat, and waits for nothing there. */
  abandoned: Readonly<Record<string, true>>;
}

interface RequestCardsState extends RequestCards {
  addCard(card: RequestCard): void;
  addEdit(cardEventId: string, edit: RequestCardEdit): void;
  /** Without a time, the user gives it now. */
  setAnswer(cardEventId: string, answer: RequestAnswer | null, sentAt?: number): void;
  markChecked(cardEventId: string): void;
  setAbandoned(cardEventId: string, abandoned: boolean): void;
  dropCard(cardEventId: string): void;
  dropRoom(roomId: string): void;
  reset(): void;
}

const NO_CARDS: RequestCards = { cards: {}, edits: {}, answers: {}, answeredAt: {}, checked: {}, abandoned: {} };

/** The agents' requests in all chats. An action that changes nothing tells nobody. */
export const useRequestCardsStore = create<RequestCardsState>()((set, get) => {
  function drop(goes: (card: RequestCard) => boolean): void {
    const { cards, checked } = get();
    const eventIds = Object.values(cards)
      .filter(goes)
      .map(({ eventId }) => eventId);
    if (eventIds.length === 0) return;
    set({ cards: eventIds.reduce(withoutKey, cards), checked: eventIds.reduce(withoutKey, checked) });
  }

  return {
    ...NO_CARDS,
    addCard(card) {
      const { cards } = get();
      if (!cards[card.eventId]) set({ cards: { ...cards, [card.eventId]: card } });
    },
    addEdit(cardEventId, edit) {
      const { edits } = get();
      const known = edits[cardEventId] ?? [];
      if (known.some(({ eventId }) => eventId === edit.eventId)) return;
      set({ edits: { ...edits, [cardEventId]: [...known, edit] } });
    },
    setAnswer(cardEventId, answer, sentAt) {
      const { answers, answeredAt: times, edits } = get();
      // This device's clock can be behind the question.
      const askedAt = (edits[cardEventId] ?? []).map(({ timestamp }) => timestamp);
      const answeredAt = sentAt ?? Math.max(Date.now(), ...askedAt);
      const isSame = JSON.stringify(answers[cardEventId] ?? null) === JSON.stringify(answer);
      if (isSame && (!answer || times[cardEventId] === answeredAt)) return;
      set(
        answer
          ? { answers: { ...answers, [cardEventId]: answer }, answeredAt: { ...times, [cardEventId]: answeredAt } }
          : { answers: withoutKey(answers, cardEventId), answeredAt: withoutKey(times, cardEventId) },
      );
    },
    markChecked(cardEventId) {
      const { checked } = get();
      if (!checked[cardEventId]) set({ checked: { ...checked, [cardEventId]: true } });
    },
    setAbandoned(cardEventId, isAbandoned) {
      const { abandoned } = get();
      if (Boolean(abandoned[cardEventId]) === isAbandoned) return;
      set({ abandoned: isAbandoned ? { ...abandoned, [cardEventId]: true } : withoutKey(abandoned, cardEventId) });
    },
    dropCard: (cardEventId) => drop((card) => card.eventId === cardEventId),
    dropRoom: (roomId) => drop((card) => card.roomId === roomId),
    reset() {
      const { cards, edits, answers, checked } = get();
      if ([cards, edits, answers, checked].some((filed) => Object.keys(filed).length > 0)) set(NO_CARDS);
    },
  };
});

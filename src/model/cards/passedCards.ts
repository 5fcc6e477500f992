import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";

const PASSED_CARDS_LIMIT = 200;

/** The event IDs of the cards that the user has left to the agent. */
export function readPassedCards(userId: string): string[] {
  const kept = readKeptData("passedCards", userId);
  return Array.isArray(kept) ? kept.filter((eventId) => typeof eventId === "string") : [];
}

export function notePassedCard(userId: string, eventId: string): void {
  writeKeptData("passedCards", userId, [...readPassedCards(userId), eventId].slice(-PASSED_CARDS_LIMIT));
}

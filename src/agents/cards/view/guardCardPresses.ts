import { guardPresses } from "../../../app/ui/guardPresses.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { holdMovedPresses } from "./holdMovedPresses.ts";

/** Nobody answers what they haven't read: a press counts only for the request that it began on, and that they saw there. */
export const guardCardPresses = ({ card, request, state }: RequestCardView) => ({
  ...guardPresses(JSON.stringify([card.eventId, request])),
  ref: state === "waiting" ? holdMovedPresses : undefined,
});

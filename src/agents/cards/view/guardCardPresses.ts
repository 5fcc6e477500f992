import { guardPresses } from "../../../app/ui/guardPresses.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";

/** Nobody answers what they haven't read: a press counts only for the request that it began on. */
export const guardCardPresses = ({ card, request }: RequestCardView) =>
  guardPresses(JSON.stringify([card.eventId, request]));

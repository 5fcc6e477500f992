import type { TimelineEvent } from "../messages/timelineEvent.ts";
import { REQUEST_RESPONSE_CONTENT_KEY } from "./agentRequest.ts";

/** An answer to an agent's card shows in the card, and draws no row of its own. */
export function isRequestAnswerRow(row: TimelineEvent): boolean {
  return Boolean(row.content[REQUEST_RESPONSE_CONTENT_KEY]);
}

/*
 * Holds the headers of cards and words the time they have left. Both wordings of the time share
 * the rounding in timeLeft and differ only in the texts they fill.
 */
import { translate } from "../../../text/translate.ts";

const MINUTE_MS = 60_000;

/**
 * These are translated once, when the module loads, not at each drawing.
 */
export const AGENT_CARD_HEADERS = {
  approval: {
    waiting: translate("widgets.agentCard.approvalWaiting"),
    settled: translate("widgets.agentCard.approval"),
  },
  choice: { waiting: translate("widgets.agentCard.choiceWaiting"), settled: translate("widgets.agentCard.choice") },
  question: { waiting: translate("widgets.agentCard.question"), settled: translate("widgets.agentCard.question") },
} as const;

export function formatTimeLeft(expiresAt: number, now: number): string {
  const { unit, count } = timeLeft(expiresAt, now);
  return translate(unit === "hours" ? "widgets.agentCard.hoursLeft" : "widgets.agentCard.minutesLeft", { count });
}

/** As the page of waiting cards says it. */
export function waitingTimeLeftText(expiresAt: number, now: number): string {
  const { unit, count } = timeLeft(expiresAt, now);
  return unit === "hours"
    ? translate("chats.waiting.hoursLeft", { hours: count })
    : translate("chats.waiting.minutesLeft", { minutes: count });
}

/** Never less than a minute: a card without any time left isn't waiting. */
function timeLeft(expiresAt: number, now: number): { unit: "hours" | "minutes"; count: number } {
  // Rounds up, so 61 seconds give 2 minutes, and a time already past gives 1.
  const minutes = Math.max(1, Math.ceil((expiresAt - now) / MINUTE_MS));
  // Hours round to the nearest: 59 minutes stay minutes, 89 become 1 hour and 90 become 2.
  return minutes < 60 ? { unit: "minutes", count: minutes } : { unit: "hours", count: Math.round(minutes / 60) };
}

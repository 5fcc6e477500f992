import { useLayoutEffect, useRef, useState } from "react";
import { timeOfTransactionId } from "../../../app/client/sending/compareTransactionIds.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** Whoever sends something gets to see it, wherever in the chat they were. What earlier pages left unsent moves nothing. */
export function useShowSent(rows: readonly TimelineEvent[], showLatest: () => void): void {
  const [openedAt] = useState(Date.now);
  const shownUpTo = useRef(openedAt);
  const sentAt = timeOfTransactionId(rows.findLast(({ sendStatus }) => sendStatus)?.stableId ?? "");
  useLayoutEffect(() => {
    if (sentAt <= shownUpTo.current) return;
    shownUpTo.current = sentAt;
    showLatest();
  });
}

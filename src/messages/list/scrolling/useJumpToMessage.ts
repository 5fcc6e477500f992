import { useEffect, useEffectEvent } from "react";
import { useMessageFocusStore } from "../../../model/messages/messageFocusStore.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { markRow } from "./markRow.ts";

/** Answers a request to bring a message on screen, if it is among these rows. `show` gives the element that it showed. */
export function useJumpToMessage(
  roomId: string,
  rows: readonly TimelineEvent[],
  show: (eventId: string) => Element | undefined,
): string | undefined {
  const target = useMessageFocusStore(({ target }) =>
    target?.roomId === roomId && rows.some((row) => row.eventId === target.eventId) ? target : null,
  );
  const showRow = useEffectEvent(show);

  useEffect(() => {
    if (!target) return;
    let unmark: (() => void) | undefined;
    // Whatever covered the list closes with the request, and has to be gone before anything is measured.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        const row = showRow(target.eventId);
        unmark = row && markRow(row);
      });
    });
    return () => {
      cancelAnimationFrame(frame);
      if (!unmark) return;
      unmark();
      useMessageFocusStore.getState().done(target.request);
    };
  }, [target]);

  return target?.eventId;
}

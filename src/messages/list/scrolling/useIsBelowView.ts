import { useStore } from "zustand";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import type { ListController } from "./listController.ts";

/** Whether a row lies further down than the list shows, as it does for whoever comes back to where they left a chat. */
export function useIsBelowView(
  controller: ListController,
  rows: readonly TimelineEvent[],
  eventId: string | null | undefined,
): boolean {
  const placeOf = (id: string) => rows.findLastIndex((row) => row.eventId === id);
  return useStore(controller.store, ({ lastSeen }) =>
    Boolean(eventId && lastSeen && placeOf(eventId) > placeOf(lastSeen)),
  );
}

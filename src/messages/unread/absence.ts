import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

/** A while in which nobody looked at an open chat, by the times of its events. */
export interface Absence {
  from: number;
  until: number;
}

/** The time of the newest event that is known of a room. */
export function newestTimeIn(roomId: string): number {
  return getClient()?.getRoom(roomId)?.getLiveTimeline().getEvents().at(-1)?.getTs() ?? 0;
}

/** By this device's clock, also for what it will only hear of in a moment; by the server's, if that is ahead. */
export const timeIn = (roomId: string): number => Math.max(Date.now(), newestTimeIn(roomId));

/**
 * The last absence in which something came. What is unread begins anew then, as if the user had just opened the chat. A
 * device that slept hears of it a moment after their return.
 */
export function useEventfulAbsence<Known extends Absence>(
  rows: readonly TimelineEvent[],
  absence?: Known,
): Known | undefined {
  const me = useSessionStore((state) => state.userId);
  const [eventful, setEventful] = useState<Known>();
  if (!absence || absence === eventful) return eventful;
  const { from, until } = absence;
  const isNews = ({ sender, timestamp }: TimelineEvent) => sender !== me && timestamp > from && timestamp <= until;
  if (!rows.some(isNews)) return eventful;
  setEventful(absence);
  return absence;
}

import type { TimelineEvent } from "./timelineEvent.ts";

const isWaiting = ({ sendStatus }: TimelineEvent): boolean => sendStatus === "queued" || sendStatus === "sending";

/** By time; messages still on their way stand last, in the order in which they were written. */
export function orderTimelineEvents(events: readonly TimelineEvent[]): TimelineEvent[] {
  const settled = events.filter((event) => !isWaiting(event));
  settled.sort((one, other) => one.timestamp - other.timestamp);
  return [...settled, ...events.filter(isWaiting)];
}

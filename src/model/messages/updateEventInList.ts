import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";
import { orderTimelineEvents } from "./orderTimelineEvents.ts";
import type { TimelineEvent } from "./timelineEvent.ts";

export interface UpdateOptions {
  /** Leaves the row where it stands, whatever its new time. */
  preservePosition?: boolean;
}

/** The Matrix client names its local echoes "~<room>:<transaction>". */
const LOCAL_ECHO_ID = /^~.*:(m\d+\.\d+)$/;

/** Whether a row is meant by an event ID or a transaction ID. */
function matchesEventId(event: TimelineEvent, id: string): boolean {
  return event.eventId === id || event.stableId === id || LOCAL_ECHO_ID.exec(event.eventId)?.[1] === id;
}

/**
 * Changes one row. A field named without a value is removed, contents are merged.
 * Without such a row the answer is the list itself.
 */
export function updateEventInList(
  events: readonly TimelineEvent[],
  id: string,
  updates: Partial<TimelineEvent>,
  { preservePosition = false }: UpdateOptions = {},
): readonly TimelineEvent[] {
  const exact = events.findIndex((event) => event.eventId === id);
  const index = exact === -1 ? events.findIndex((event) => matchesEventId(event, id)) : exact;
  const old = events[index];
  if (!old) {
    console.warn("[TimelineStore] updateTimelineEvent: event not found by eventId or stableId", {
      eventId: id,
      updates: Object.keys(updates),
    });
    return events;
  }
  const updated = events.with(index, applyUpdates(old, updates));
  return updates.timestamp === undefined || preservePosition ? updated : orderTimelineEvents(updated);
}

function applyUpdates(old: TimelineEvent, updates: Partial<TimelineEvent>): TimelineEvent {
  return withoutEmptyFields({
    ...old,
    ...updates,
    eventId: updates.eventId ?? old.eventId,
    roomId: updates.roomId ?? old.roomId,
    sender: updates.sender ?? old.sender,
    type: updates.type ?? old.type,
    content: { ...old.content, ...updates.content },
    timestamp: updates.timestamp ?? old.timestamp,
  });
}

import { Direction, type IEvent } from "matrix-js-sdk";
import { takeEventContext } from "../../../app/client/events/eventContext.ts";
import type { HistoryPart } from "../../../app/client/events/eventPages.ts";
import { rememberContextWindow } from "../../../app/client/events/eventLookups.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import type { OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { addContextRow, fetchPartReactions } from "../rows/contextRows.ts";
import { addStretch } from "./stretches.ts";

export const hasRow = (key: string, eventId: string): boolean =>
  useTimelineStore
    .getState()
    .getTimeline(key)
    .some((row) => row.eventId === eventId);

/** Brings a message and those around it into the chat, however far back it lies. Answers whether it still stands. */
export async function loadAround(chat: OpenChat, eventId: string, force = false): Promise<boolean> {
  const { client, roomId } = chat;
  if (!force && hasRow(roomId, eventId)) return true;
  const context = await takeEventContext(client, roomId, eventId);
  const { event, events_before = [], events_after = [], start: from, end: to } = context;
  if (!event) throw new Error("Message is unavailable");
  const stretch = [...events_before.toReversed(), event, ...events_after];
  rememberContextWindow(roomId, stretch);
  await showOutside(chat, stretch, { direction: Direction.Forward, from, to });
  return !event.unsigned?.redacted_because;
}

/** Shows a part of the history from outside of what is loaded, in the order of its direction, and what it joins. */
export async function showOutside(
  chat: OpenChat,
  events: readonly Partial<IEvent>[],
  part: HistoryPart,
  seam: readonly Partial<IEvent>[] = [],
): Promise<void> {
  const { client, roomId, stretches, closed } = chat;
  const readable = await Promise.all(events.map((raw) => toClearEvent(client, roomId, raw)));
  // The next visit may go on with the same stretches, and would show nothing of this one's.
  if (closed.aborted) return;
  const { direction, from, to } = part;
  if (direction === Direction.Forward) addStretch(stretches, [...seam, ...events], { start: from, end: to });
  else addStretch(stretches, [...events.toReversed(), ...seam], { start: to, end: from });
  for (const event of readable) addContextRow(chat, event);
  void fetchPartReactions(
    chat,
    part,
    events.map(({ event_id: id = "" }) => id),
  );
  rebuildTimeline(chat);
}

import { takeEventContext } from "../../../app/client/events/eventContext.ts";
import { rememberContextWindow } from "../../../app/client/events/eventLookups.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import type { OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { addContextRow } from "../rows/contextRows.ts";

export const hasRow = (key: string, eventId: string): boolean =>
  useTimelineStore
    .getState()
    .getTimeline(key)
    .some((row) => row.eventId === eventId);

/** Brings a message and those around it into the chat, however far back it lies. Answers whether it still stands. */
export async function loadAround(chat: OpenChat, eventId: string, force = false): Promise<boolean> {
  const { client, roomId } = chat;
  if (!force && hasRow(roomId, eventId)) return true;
  const { event, events_before = [], events_after = [] } = await takeEventContext(client, roomId, eventId);
  if (!event) throw new Error("Message is unavailable");
  const stretch = [...events_before.toReversed(), event, ...events_after];
  rememberContextWindow(roomId, stretch);
  for (const readable of await Promise.all(stretch.map((raw) => toClearEvent(client, roomId, raw)))) {
    addContextRow(chat, readable);
  }
  rebuildTimeline(chat);
  return !event.unsigned?.redacted_because;
}

/*
 * Follows a set of pinned messages directly on the Matrix client and gives their current words by
 * ID. For each pin the event is loaded first and shown, then its edits are fetched and added;
 * timeline, decryption and replacement events keep it current afterwards. All of this shares one
 * map of pins, and publish turns an entry into words whenever something about it changed.
 */
import { type MatrixClient, type MatrixEvent, MatrixEventEvent, RoomEvent } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import {
  decryptWithEdit,
  dropCachedEventOnRedaction,
  editedEventId,
  fetchRoomEventCached,
  redactionTargetId,
  toClearEvent,
} from "../../app/client/events/fetchedEvents.ts";
import { contentWithRelation } from "../../model/messages/content/eventContent.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import { translate } from "../../text/translate.ts";
import { fetchPinnedEdits } from "./pinnedEdits.ts";

export interface PinnedMessage {
  sender: string;
  timestamp: number;
  text: string;
}

/** What the pinned messages say now, by ID. One that can't be had is missing. */
export function usePinnedMessages(
  roomId: string,
  eventIds: readonly string[],
): Readonly<Record<string, PinnedMessage>> {
  const [messages, setMessages] = useState<Readonly<Record<string, PinnedMessage>>>({});
  useEffect(() => {
    const client = getClient();
    // Updates the known messages through a function, because several pins load at once and each
    // must build on the others' results.
    const show = (eventId: string, message: PinnedMessage) =>
      setMessages((known) => ({ ...known, [eventId]: message }));
    return client && followPins(client, roomId, eventIds, show);
  }, [roomId, eventIds]);
  return messages;
}

function followPins(
  client: MatrixClient,
  roomId: string,
  eventIds: readonly string[],
  show: (eventId: string, message: PinnedMessage) => void,
): () => void {
  // Entries exist before their events do. An edit that comes early waits here, and publish shows
  // nothing until the event is set.
  const pins = new Map<string, { event?: MatrixEvent; edits: MatrixEvent[] }>(
    eventIds.map((id) => [id, { edits: [] }]),
  );

  function publish(eventId: string): void {
    const { event, edits = [] } = pins.get(eventId) ?? {};
    if (event) show(eventId, { sender: event.getSender() ?? "", timestamp: event.getTs(), text: textOf(event, edits) });
  }

  async function offerEdit(edit: MatrixEvent): Promise<void> {
    const eventId = editedEventId(edit);
    // Leaves out events that are no edits and edits of messages that aren't pinned.
    if (!eventId || !pins.has(eventId)) return;
    await client.decryptEventIfNeeded(edit);
    // Looked up again, as the pins may have been cleared during decryption. The order of arrival
    // doesn't matter, since textOf sorts by time.
    pins.get(eventId)?.edits.push(edit);
    publish(eventId);
  }

  async function load(eventId: string): Promise<void> {
    try {
      // The room's own copy comes first; the fetch is for messages outside of what is loaded.
      const event =
        client.getRoom(roomId)?.findEventById(eventId) ??
        (await toClearEvent(client, roomId, await fetchRoomEventCached(client, roomId, eventId)));
      await decryptWithEdit(client, event);
      const pin = pins.get(eventId);
      // After the cleanup has emptied the map, a late answer ends here.
      if (!pin) return;
      pin.event = event;
      publish(eventId);
      // The original is already published by now, so it stays visible if fetching the edits fails.
      if (!event.isRedacted()) await Promise.all((await fetchPinnedEdits(client, roomId, eventId)).map(offerEdit));
    } catch {
      // The banner says what it knows, and a tap on it tries the message itself.
    }
  }

  function onTimeline(event: MatrixEvent): void {
    // The listener sits on the client and hears the other rooms too.
    if (event.getRoomId() !== roomId) return;
    const deleted = redactionTargetId(event);
    if (!deleted) return void offerEdit(event);
    for (const [eventId, pin] of pins) {
      // A deletion matters if it hits the pin itself or one of its known edits: without that edit,
      // an earlier text may be the right one again.
      if (eventId !== deleted && !pin.edits.some((edit) => edit.getId() === deleted)) continue;
      // The edits are collected afresh by the load below, so the deleted one must not stay among
      // them.
      pin.edits = [];
      dropCachedEventOnRedaction(client, roomId, event);
      // After the room has applied the deletion to its own copy.
      queueMicrotask(() => void load(eventId));
    }
  }

  // What was decrypted may be an edit or the pinned message itself. For an ID that isn't pinned,
  // publish does nothing.
  const onDecrypted = (event: MatrixEvent) => publish(editedEventId(event) ?? event.getId() ?? "");
  const onReplaced = (event: MatrixEvent) => publish(event.getId() ?? "");

  // The listeners are on before loading starts, so what arrives meanwhile isn't missed.
  client.on(RoomEvent.Timeline, onTimeline);
  client.on(MatrixEventEvent.Decrypted, onDecrypted);
  client.on(MatrixEventEvent.Replaced, onReplaced);
  for (const eventId of eventIds) void load(eventId);
  return () => {
    pins.clear();
    client.off(RoomEvent.Timeline, onTimeline);
    client.off(MatrixEventEvent.Decrypted, onDecrypted);
    client.off(MatrixEventEvent.Replaced, onReplaced);
  };
}

/** With the newest edit by its own writer. */
function textOf(event: MatrixEvent, edits: readonly MatrixEvent[]): string {
  if (event.isRedacted()) return translate("widgets.pinned.deleted");
  // With the writer's edits at times 10 and 20 and a stranger's at 30, the one at 20 wins. An edit
  // without new content is passed over for the one before it.
  const edited = edits
    .filter((edit) => edit.getSender() === event.getSender())
    .toSorted((one, other) => one.getTs() - other.getTs())
    .map((edit) => readContent(edit.getOriginalContent())["m.new_content"])
    .findLast(Boolean);
  return getMessagePreviewText(edited ?? contentWithRelation(event), translate("widgets.pinned.attachment"));
}

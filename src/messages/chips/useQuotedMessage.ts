import { type MatrixClient, type MatrixEvent, MatrixEventEvent, RoomEvent } from "matrix-js-sdk";
import { useEffect, useMemo, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import {
  dropCachedEventOnRedaction,
  editedEventId,
  fetchRoomEventCached,
  redactionTargetId,
  toClearEvent,
} from "../../app/client/events/fetchedEvents.ts";
import { onLineBack } from "../../app/client/onLineBack.ts";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { getDecryptionState } from "../../model/messages/content/decryptionState.ts";
import { contentWithRelation } from "../../model/messages/content/eventContent.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { translate } from "../../text/translate.ts";

/** A message as another one shows it. */
interface Quote {
  event: MatrixEvent;
  sender: string;
  text: string;
}

/** A message from the room, or else from the server. It follows its key's arrival, its edits and its deletion. */
export function useQuotedMessage(roomId: string, eventId: string): Quote | undefined {
  const atHand = useMemo(() => {
    const event = getClient()?.getRoom(roomId)?.findEventById(eventId);
    return event && quoteOf(event);
  }, [roomId, eventId]);
  const [latest, setLatest] = useState<Quote>();

  useEffect(() => {
    const client = getClient();
    if (!client || !isServerEventId(eventId)) return undefined;
    return followMessage(client, roomId, eventId, atHand?.event, setLatest);
  }, [roomId, eventId, atHand]);

  return latest?.event.getId() === eventId ? latest : atHand;
}

function followMessage(
  client: MatrixClient,
  roomId: string,
  eventId: string,
  known: MatrixEvent | undefined,
  show: (quote: Quote) => void,
): () => void {
  let deleted = false;
  let watching = true;
  let stopWatchingEdit: (() => void) | undefined;
  let stopWaiting: (() => void) | undefined;

  function update(change: Change): void {
    if (change === "deleted") deleted = true;
    else if (change.getId() === eventId) known = change;
    else return void applyEdit(change);
    if (known && watching) show(quoteOf(known, deleted));
  }

  /** The client puts edits in force, and takes deleted ones back, only at the messages that it holds. */
  async function applyEdit(edit: MatrixEvent): Promise<void> {
    await client.decryptEventIfNeeded(edit);
    if (!known || edit.getSender() !== known.getSender() || client.getRoom(roomId)?.findEventById(eventId)) return;
    if (edit.getTs() < (known.replacingEvent()?.getTs() ?? 0)) return;
    known.makeReplaced(edit);
    watchEdit(known);
    update(known);
  }

  function watchEdit(event: MatrixEvent): void {
    stopWatchingEdit?.();
    const editId = event.replacingEvent()?.getId();
    stopWatchingEdit = editId && watching ? watchEvent(client, `${roomId} ${editId}`, onEditChange) : undefined;
  }

  const onEditChange = (change: Change) => void (change === "deleted" && load());

  async function load(): Promise<void> {
    stopWaiting?.();
    stopWaiting = undefined;
    try {
      const event = await toClearEvent(client, roomId, await fetchRoomEventCached(client, roomId, eventId));
      update(event);
      watchEdit(event);
    } catch (error) {
      // The message around the quote reads well enough without it.
      console.warn("Failed to fetch reply event:", error);
      if (watching && isPassingFailure(error)) stopWaiting = onLineBack(client, load);
    }
  }

  if (!known) void load();
  const stop = watchEvent(client, `${roomId} ${eventId}`, update);
  return () => {
    watching = false;
    stop();
    stopWatchingEdit?.();
    stopWaiting?.();
  };
}

function quoteOf(event: MatrixEvent, deleted = false): Quote {
  return { event, sender: event.getSender() ?? "", text: textOf(event, deleted) };
}

function textOf(event: MatrixEvent, deleted: boolean): string {
  if (deleted || event.isRedacted()) return translate("widgets.message.deleted");
  if (getDecryptionState(event).decryptionError) return translate("widgets.message.waiting");
  return getMessagePreviewText(contentWithRelation(event));
}

/** The event itself, or an edit of it. */
type Change = MatrixEvent | "deleted";

const watchers = new Map<string, Set<(change: Change) => void>>();
const followed = new WeakSet<MatrixClient>();

/** All quotes share three listeners at the client. */
function watchEvent(client: MatrixClient, key: string, watcher: (change: Change) => void): () => void {
  if (!followed.has(client)) {
    followed.add(client);
    const tell = (event: MatrixEvent, id: string | undefined, change: Change) =>
      watchers.get(`${event.getRoomId()} ${id}`)?.forEach((each) => each(change));
    client.on(MatrixEventEvent.Decrypted, (event) => tell(event, event.getId(), event));
    client.on(MatrixEventEvent.Replaced, (event) => tell(event, event.getId(), event));
    client.on(RoomEvent.Timeline, (event) => {
      dropCachedEventOnRedaction(client, event.getRoomId() ?? "", event);
      // It may come after its answer. Of an encrypted one its decryption tells.
      if (!event.isEncrypted()) tell(event, event.getId(), event);
      tell(event, redactionTargetId(event), "deleted");
      tell(event, editedEventId(event), event);
    });
  }
  const ofEvent = watchers.get(key) ?? new Set();
  watchers.set(key, ofEvent.add(watcher));
  return () => {
    ofEvent.delete(watcher);
    if (ofEvent.size === 0) watchers.delete(key);
  };
}

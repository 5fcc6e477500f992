import { type MatrixClient, type MatrixEvent, MatrixEventEvent, RoomEvent } from "matrix-js-sdk";
import { useEffect, useMemo, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { redactionTargetId, fetchRoomEventCached, toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { getDecryptionState } from "../../model/messages/content/decryptionState.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import { stripReplyFallback } from "../../model/messages/content/replyFallback.ts";
import { translate } from "../../text/translate.ts";

/** A message as another one shows it. */
export interface Quote {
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
    let known = atHand?.event;
    let deleted = false;
    let watching = true;

    function update(change: Change): void {
      if (change === "deleted") deleted = true;
      else known = change;
      if (known && watching) setLatest(quoteOf(known, deleted));
    }

    if (!known) {
      fetchRoomEventCached(client, roomId, eventId)
        .then((raw) => toClearEvent(client, roomId, raw))
        // The message around the quote reads well enough without it.
        .then(update, (error: unknown) => console.warn("Failed to fetch reply event:", error));
    }
    const stop = watchEvent(client, `${roomId} ${eventId}`, update);
    return () => {
      watching = false;
      stop();
    };
  }, [roomId, eventId, atHand]);

  return latest?.event.getId() === eventId ? latest : atHand;
}

function quoteOf(event: MatrixEvent, deleted = false): Quote {
  return { event, sender: event.getSender() ?? "", text: textOf(event, deleted) };
}

function textOf(event: MatrixEvent, deleted: boolean): string {
  if (deleted || event.isRedacted()) return translate("widgets.message.deleted");
  if (getDecryptionState(event).decryptionError) return translate("widgets.message.waiting");
  const content = readContent(event.getContent());
  // First, while the quote still has the marks by which it is known.
  return getMessagePreviewText({ ...content, body: stripReplyFallback(content.body ?? "") });
}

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
    client.on(RoomEvent.Timeline, (event) => tell(event, redactionTargetId(event), "deleted"));
  }
  const ofEvent = watchers.get(key) ?? new Set();
  watchers.set(key, ofEvent.add(watcher));
  return () => {
    ofEvent.delete(watcher);
    if (ofEvent.size === 0) watchers.delete(key);
  };
}

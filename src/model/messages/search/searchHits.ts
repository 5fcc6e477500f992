import { type ISearchResults, type MatrixClient, MatrixError, type MatrixEvent, type Room } from "matrix-js-sdk";
import { editedEventId } from "../../../app/client/events/fetchedEvents.ts";
import { deletedIds, loadedEvents } from "../../../app/client/events/loadedEvents.ts";
import { threadRootOfContent } from "../../threads/threadReplies.ts";
import { readContent } from "../content/readContent.ts";
import { findNewestEdit } from "../content/resolveEditedContent.ts";
import { textAndFileName } from "../content/wordsWithFile.ts";
import { fetchMessage } from "../followMessage.ts";
import type { TimelineEvent } from "../timelineEvent.ts";
import { useTimelineStore } from "../timelineStore.ts";
import { letKeysThrough } from "./letKeysThrough.ts";
import { readsLike } from "./readsLike.ts";

export interface MessageSearchHit {
  /** Of a found edit, the message that it changed. */
  eventId: string;
  roomId: string;
  sender: string;
  body: string;
  timestamp: number;
  /** The root, when the message is a reply in a thread. */
  threadId?: string;
}

/**
 * Adds what was found since, newest first, below what is there already: nothing moves under a finger. A message and its
 * edits are one hit, with the newest text.
 */
export function addHits(shown: readonly MessageSearchHit[], found: readonly MessageSearchHit[]): MessageSearchHit[] {
  const hits = new Map(shown.map((hit) => [hit.eventId, hit]));
  for (const hit of found.toSorted((one, other) => other.timestamp - one.timestamp)) {
    if (hit.timestamp > (hits.get(hit.eventId)?.timestamp ?? -Infinity)) hits.set(hit.eventId, hit);
  }
  return [...hits.values()];
}

export function isEncryptedRoom(client: MatrixClient, roomId: string): boolean {
  return client.getRoom(roomId)?.hasEncryptionStateEvent() ?? false;
}

/**
 * The rows of encrypted rooms. Some of them stand for messages that neither the client nor the kept history holds. Those of
 * a chat that was left have heard of no deletion or edit since.
 */
export async function searchLoadedRows(
  client: MatrixClient,
  term: string,
  roomId: string | undefined,
  unwanted: AbortSignal,
): Promise<MessageSearchHit[]> {
  const isWanted = readsLike(term);
  const hits: MessageSearchHit[] = [];
  const deleted = new Map<Room, Set<string>>();
  for (const rows of Object.values(useTimelineStore.getState().timelines)) {
    const id = rows[0]?.roomId;
    const room = client.getRoom(id);
    if (!id || (roomId && id !== roomId) || !room?.hasEncryptionStateEvent()) continue;
    for (const row of rows) {
      await letKeysThrough();
      if (unwanted.aborted) return hits;
      const body = searchableText(row, room);
      if (body === undefined || !isWanted(body)) continue;
      const gone = deleted.get(room) ?? deletedIds(loadedEvents(room));
      deleted.set(room, gone);
      if (gone.has(row.eventId)) continue;
      const { eventId, sender, timestamp } = row;
      hits.push({ eventId, roomId: id, sender, body, timestamp, threadId: threadRootOfContent(row.content) });
    }
  }
  return hits;
}

function searchableText(row: TimelineEvent, room: Room): string | undefined {
  const { type, content, editedContent, decryptionError } = row;
  const isMessage = type === "m.room.message" || type === "m.room.encrypted";
  if (!isMessage || decryptionError || content.msgtype === "m.bad.encrypted") return undefined;
  const edit = findNewestEdit(room, row.eventId, row.sender);
  const isNews = edit && edit.getTs() > (editedContent?.editedAt ?? 0);
  const edited = isNews ? readContent(edit.getOriginalContent())["m.new_content"] : editedContent;
  return textAndFileName(content, edited?.body);
}

/** The server's findings. */
export async function readSearchResults(
  response: Pick<ISearchResults, "results">,
  roomId?: string,
): Promise<MessageSearchHit[]> {
  const events = response.results
    .map(({ context }) => context.getEvent())
    .filter((event) => !event.isRedacted() && (!roomId || event.getRoomId() === roomId));
  const hits = await Promise.all(events.map((event) => hitOf(event, events)));
  return hits.filter((hit) => hit !== undefined);
}

async function hitOf(event: MatrixEvent, found: readonly MatrixEvent[]): Promise<MessageSearchHit | undefined> {
  const [roomId, sender] = [event.getRoomId(), event.getSender()];
  if (!roomId || !sender) return undefined;
  const editedId = editedEventId(event);
  const message = editedId ? await findMessage(roomId, editedId, found) : event;
  const eventId = message?.getId();
  // Anybody can send an edit of anything, and the edits of a deleted message stay on the server.
  if (!message || !eventId || message.getSender() !== sender || message.isRedacted()) return undefined;
  const content = readContent(event.getContent());
  const sentContent = readContent(message.getOriginalContent());
  const body = textAndFileName(sentContent, (editedId ? content["m.new_content"] : content)?.body);
  const threadId = threadRootOfContent(sentContent);
  return { eventId, roomId, sender, body, timestamp: event.getTs(), threadId };
}

/** Nothing when the server has no such message for the user. */
async function findMessage(
  roomId: string,
  eventId: string,
  found: readonly MatrixEvent[],
): Promise<MatrixEvent | undefined> {
  const atHand = found.find((event) => event.getId() === eventId && event.getRoomId() === roomId);
  if (atHand) return atHand;
  try {
    return await fetchMessage(roomId, eventId);
  } catch (error) {
    if (error instanceof MatrixError && [400, 403, 404].includes(error.httpStatus ?? 0)) return undefined;
    throw error;
  }
}

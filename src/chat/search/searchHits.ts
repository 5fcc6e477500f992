/*
 * Gathers search hits from two sources: the loaded timeline rows of encrypted rooms, and the
 * server's results. Both ways collect hits in a map by event ID, so that a message is listed once,
 * and give them back newest first. The merge starts from the hits already known, which lets later
 * pages be added to earlier ones.
 */
import type { ISearchResults, MatrixClient } from "matrix-js-sdk";
import { readContent } from "../../messages/rows/readContent.ts";
import { threadRootOfContent } from "../../notifications/threads/threadReplies.ts";
import type { TimelineEvent } from "../timeline/timelineEvent.ts";
import { useTimelineStore } from "../timeline/timelineStore.ts";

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

const newestFirst = (hits: ReadonlyMap<string, MessageSearchHit>): MessageSearchHit[] =>
  [...hits.values()].toSorted((one, other) => other.timestamp - one.timestamp);

export function isEncryptedRoom(client: MatrixClient, roomId: string): boolean {
  // A room that the client doesn't know counts as unencrypted, so its rows are skipped by the
  // local search.
  return client.getRoom(roomId)?.hasEncryptionStateEvent() ?? false;
}

/** The server can't read encrypted rooms, so their loaded rows are searched here. */
export function searchLoadedRows(client: MatrixClient, term: string, roomId?: string): MessageSearchHit[] {
  const wanted = term.toLocaleLowerCase();
  const hits = new Map<string, MessageSearchHit>();
  for (const rows of Object.values(useTimelineStore.getState().timelines)) {
    // The first row speaks for its whole timeline; an empty timeline has none and is skipped.
    const room = rows[0]?.roomId;
    if (!room || (roomId && room !== roomId) || !isEncryptedRoom(client, room)) continue;
    for (const row of rows) {
      const body = searchableText(row);
      if (!body?.toLocaleLowerCase().includes(wanted)) continue;
      const { eventId, sender, timestamp } = row;
      hits.set(eventId, { eventId, roomId: room, sender, body, timestamp, threadId: threadRootOfContent(row.content) });
    }
  }
  return newestFirst(hits);
}

function searchableText({ type, content, editedContent, decryptionError }: TimelineEvent): string | undefined {
  const isMessage = type === "m.room.message" || type === "m.room.encrypted";
  // Rows that couldn't be decrypted hold no text of the sender's, and a placeholder must not
  // match.
  if (!isMessage || decryptionError || content.msgtype === "m.bad.encrypted") return undefined;
  // The edited text goes first, so a search matches the current wording and not the replaced one.
  return editedContent?.body ?? readContent(content).body;
}

/** Adds the server's findings. A message and its edits are one hit, with the newest text. */
export function mergeSearchResults(
  known: readonly MessageSearchHit[],
  response: Pick<ISearchResults, "results">,
  roomId?: string,
): MessageSearchHit[] {
  const found = response.results.flatMap(({ context }) => {
    const event = context.getEvent();
    const [eventId, room] = [event.getId(), event.getRoomId()];
    if (!eventId || !room || event.isRedacted() || (roomId && room !== roomId)) return [];
    // Relations are read from the original content, because getContent may already give that of a
    // later edit.
    const original = readContent(event.getOriginalContent());
    const relation = original["m.relates_to"];
    const edited = relation?.rel_type === "m.replace" ? relation.event_id : undefined;
    const hit: MessageSearchHit = {
      eventId: edited ?? eventId,
      roomId: room,
      sender: event.getSender() ?? "",
      body: (edited ? original["m.new_content"] : readContent(event.getContent()))?.body ?? "",
      timestamp: event.getTs(),
      threadId: threadRootOfContent(original),
    };
    return { hit, isEdit: edited !== undefined };
  });

  const hits = new Map(known.map((hit) => [hit.eventId, hit]));
  // Messages before edits: anybody can send an edit of anything, and only the writer's own counts.
  for (const { hit, isEdit } of found.toSorted((one, other) => Number(one.isEdit) - Number(other.isEdit))) {
    const earlier = hits.get(hit.eventId);
    // An edit from another sender than the hit it points to is dropped, however new it is.
    if (isEdit && earlier && earlier.sender !== hit.sender) continue;
    // When a message meets a hit of another sender under its ID, that hit came from a stray edit,
    // and the message replaces it.
    const other = earlier?.sender === hit.sender ? earlier : hit;
    const newer = other.timestamp < hit.timestamp ? hit : other;
    // An edit's own relation is m.replace, so the thread has to come from the other hit. With a
    // reply at 1 in $root and its edit at 2, the text and time are the edit's and the thread stays
    // $root.
    hits.set(hit.eventId, { ...newer, threadId: hit.threadId ?? other.threadId });
  }
  return newestFirst(hits);
}

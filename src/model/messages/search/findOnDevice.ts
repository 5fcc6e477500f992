import { EventType, type EventTimeline, type IEvent, MatrixEvent, type Room } from "matrix-js-sdk";
import { isUnreadable } from "../../../app/client/events/decryptLoaded.ts";
import { editedEventId } from "../../../app/client/events/fetchedEvents.ts";
import { deletedIds, loadedEvents } from "../../../app/client/events/loadedEvents.ts";
import { threadRootOfContent } from "../../threads/threadReplies.ts";
import { isBookkeeping } from "../content/bookkeeping.ts";
import { isServerEventId } from "../content/isServerEventId.ts";
import { readContent } from "../content/readContent.ts";
import { bodyWithoutFallback } from "../content/replyFallback.ts";
import { endOfKeptHistory, readKeptEvents } from "../history/readKeptHistory.ts";
import { letKeysThrough } from "./letKeysThrough.ts";
import { readsLike } from "./readsLike.ts";
import type { MessageSearchHit } from "./searchHits.ts";

/** What one event says. */
interface Words extends MessageSearchHit {
  /** The message that says this by now. */
  editedId?: string;
}

interface ReadRoom {
  /** By event ID; nothing for what nobody wrote. */
  words: Map<string, Words | undefined>;
  /** The kept history was read to its start. */
  complete: boolean;
}

/**
 * What was read once. A sync with a gap begins another timeline, and all is read anew: the client has heard of no deletion
 * in the gap.
 */
const readRooms = new WeakMap<EventTimeline, ReadRoom>();

const KEPT_PAGE = 50;
/** Each is asked of the backup, and the chat that is opened next would wait for all of them. */
const MAX_MISSING_KEYS = 3;

/** Searches all messages of an encrypted room that the client holds or this device keeps, whether or not it was opened. */
export async function findOnDevice(room: Room, wanted: string, unwanted: AbortSignal): Promise<MessageSearchHit[]> {
  const { words } = await readRoom(room, unwanted);
  await letKeysThrough();
  const deleted = deletedIds(loadedEvents(room));
  const said = [...words.values()].filter((one) => one !== undefined).filter(({ eventId }) => !deleted.has(eventId));
  const edits = new Map<string, Words>();
  for (const edit of said) {
    // Anybody can send an edit of anything.
    const key = `${edit.editedId} ${edit.sender}`;
    if (edit.editedId && edit.timestamp >= (edits.get(key)?.timestamp ?? 0)) edits.set(key, edit);
  }
  const isWanted = readsLike(wanted);
  const hits: MessageSearchHit[] = [];
  for (const { editedId, ...hit } of said) {
    await letKeysThrough();
    if (unwanted.aborted) break;
    const body = edits.get(`${hit.eventId} ${hit.sender}`)?.body ?? hit.body;
    if (!editedId && isWanted(body) && !room.client.isUserIgnored(hit.sender)) hits.push({ ...hit, body });
  }
  return hits;
}

async function readRoom(room: Room, unwanted: AbortSignal): Promise<ReadRoom> {
  const timeline = room.getLiveTimeline();
  const read = readRooms.get(timeline) ?? { words: new Map(), complete: false };
  readRooms.set(timeline, read);
  const missingKeys = new Set<unknown>();

  async function take(raw: Partial<IEvent>, atHand?: MatrixEvent): Promise<void> {
    const eventId = raw.event_id ?? "";
    if (unwanted.aborted || read.words.has(eventId) || !isServerEventId(eventId) || !mayHaveWords(raw)) return;
    const key = raw.content?.session_id;
    if (missingKeys.has(key) || missingKeys.size === MAX_MISSING_KEYS) return;
    await letKeysThrough();
    const event = atHand && !isUnreadable(atHand) ? atHand : await readQuietly(room, raw);
    if (isUnreadable(event)) missingKeys.add(key);
    else read.words.set(eventId, wordsOf(event, eventId, room.roomId));
  }

  const held = loadedEvents(room);
  for (const event of held.toReversed()) await take(event.event, event);
  if (read.complete) return read;
  // What was deleted while the app was closed is still whole in the kept copy.
  const seen = new Set([...held.map((event) => event.getId() ?? ""), ...deletedIds(held), ...read.words.keys()]);
  let untilTs = await endOfKeptHistory(room).catch(() => undefined);
  while (untilTs !== undefined && !unwanted.aborted) {
    const kept = await readKeptEvents(room, untilTs, KEPT_PAGE, (eventId) => seen.has(eventId)).catch(() => []);
    for (const { raw } of kept.toReversed()) {
      seen.add(raw.event_id ?? "");
      await take(raw);
    }
    untilTs = kept[0]?.ts;
  }
  read.complete = !unwanted.aborted;
  return read;
}

/** Of a deleted one, the server leaves the type alone. */
const mayHaveWords = ({ type, content }: Partial<IEvent>): boolean =>
  type === EventType.RoomMessage || (type === EventType.RoomMessageEncrypted && content?.session_id !== undefined);

/** The client's own copy would tell everybody who listens of its decryption, which takes as long as that. */
async function readQuietly({ client, roomId }: Room, raw: Partial<IEvent>): Promise<MatrixEvent> {
  const event = new MatrixEvent({ ...raw, room_id: roomId });
  await client.decryptEventIfNeeded(event);
  return event;
}

function wordsOf(event: MatrixEvent, eventId: string, roomId: string): Words | undefined {
  if (event.getType() !== EventType.RoomMessage || event.isRedacted() || isBookkeeping(event)) return undefined;
  const content = readContent(event.getOriginalContent());
  const editedId = editedEventId(event);
  return {
    eventId,
    roomId,
    sender: event.getSender() ?? "",
    body: bodyWithoutFallback(content, editedId ? content["m.new_content"]?.body : content.body),
    timestamp: event.getTs(),
    threadId: threadRootOfContent(content),
    editedId,
  };
}

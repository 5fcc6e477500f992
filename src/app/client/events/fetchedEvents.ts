import { type IEvent, type MatrixClient, type MatrixEvent, RelationType, RoomEvent } from "matrix-js-sdk";
import { isRecord } from "../../values/isRecord.ts";

interface EventCache {
  /** By room and event ID. */
  requests: Map<string, Promise<Partial<IEvent>>>;
  /** The key of the event that an edit came along with, by the key of that edit. */
  edited: Map<string, string>;
  handledRedactions: Set<string>;
}

const caches = new WeakMap<MatrixClient, EventCache>();

function cacheOf(client: MatrixClient): EventCache {
  const known = caches.get(client);
  if (known) return known;
  const cache: EventCache = { requests: new Map(), edited: new Map(), handledRedactions: new Set() };
  caches.set(client, cache);
  client.on(RoomEvent.Timeline, (event, room) => {
    if (!room) return;
    dropCachedEventOnRedaction(client, room.roomId, event);
    cache.requests.delete(`${room.roomId} ${editedEventId(event)}`);
  });
  return cache;
}

/** One event from the server, asked for once however many views show it. Each caller gets a copy of its own. */
export async function fetchRoomEventCached(
  client: MatrixClient,
  roomId: string,
  eventId: string,
): Promise<Partial<IEvent>> {
  const { requests, edited } = cacheOf(client);
  const key = `${roomId} ${eventId}`;
  const request = requests.get(key) ?? client.fetchRoomEvent(roomId, eventId);
  requests.set(key, request);
  try {
    const event = structuredClone(await request);
    const edit = event.unsigned?.["m.relations"]?.[RelationType.Replace];
    if (edit?.event_id) edited.set(`${roomId} ${edit.event_id}`, key);
    return event;
  } catch (error) {
    if (requests.get(key) === request) requests.delete(key);
    throw error;
  }
}

/** Once for each deletion: a view that hears of it first can call this and fetch again, and the new request stays. */
export function dropCachedEventOnRedaction(client: MatrixClient, roomId: string, event: MatrixEvent): void {
  const id = event.getId();
  if (!event.isRedaction() || !id) return;
  const { requests, edited, handledRedactions } = cacheOf(client);
  if (handledRedactions.has(id)) return;
  handledRedactions.add(id);
  const key = `${roomId} ${redactionTargetId(event)}`;
  requests.delete(key);
  requests.delete(edited.get(key) ?? "");
}

/** The message that an event edits; that is known before the event is decrypted. */
export function editedEventId(event: MatrixEvent): string | undefined {
  const relation: unknown = event.getWireContent()["m.relates_to"];
  if (!isRecord(relation) || relation.rel_type !== RelationType.Replace) return undefined;
  return typeof relation.event_id === "string" ? relation.event_id : undefined;
}

/**
 * Which event a deletion is about; newer room versions say it in the content. It is the server that checks the right to
 * delete, so an encrypted event that calls itself a deletion is none.
 */
export function redactionTargetId(event: MatrixEvent): string | undefined {
  if (!event.isRedaction() || event.isEncrypted()) return undefined;
  const target: unknown = event.event.redacts ?? event.getContent().redacts;
  return typeof target === "string" ? target : undefined;
}

/** An edit that came bundled with an event is its content, and stays empty until it is decrypted as well. */
export async function decryptWithEdit(client: MatrixClient, event: MatrixEvent): Promise<void> {
  await client.decryptEventIfNeeded(event);
  const edit = event.replacingEvent();
  if (edit) await client.decryptEventIfNeeded(edit);
}

/**
 * An event as the server sent it, made readable. The client tells its listeners of each that it decrypts, which takes as
 * long as the decrypting; `quiet` spares that where hundreds are read for one purpose.
 */
export async function toClearEvent(
  client: MatrixClient,
  roomId: string,
  raw: Partial<IEvent>,
  { quiet = false } = {},
): Promise<MatrixEvent> {
  const event = client.getEventMapper({ preventReEmit: quiet })({ ...withoutDeletedEdit(raw), room_id: roomId });
  await decryptWithEdit(client, event);
  return event;
}

/** For a moment after its deletion, the server still puts the edit into its message: an empty one. */
function withoutDeletedEdit(raw: Partial<IEvent>): Partial<IEvent> {
  const { [RelationType.Replace]: edit, ...relations } = raw.unsigned?.["m.relations"] ?? {};
  const isDeleted = isRecord(edit?.content) && Object.keys(edit.content).length === 0;
  return isDeleted ? { ...raw, unsigned: { ...raw.unsigned, "m.relations": relations } } : raw;
}

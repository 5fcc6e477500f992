import { type MatrixClient, type MatrixEvent, RelationType, RoomEvent } from "matrix-js-sdk";
import { editedEventId } from "../../app/client/events/fetchedEvents.ts";

const EDITS_CACHE_MS = 30_000;

interface FetchedEdits {
  at: number;
  edits: Promise<readonly MatrixEvent[]>;
}

/** For each client, by room and pinned message. */
const caches = new WeakMap<MatrixClient, Map<string, FetchedEdits>>();

/** The edits of a pinned message, by anybody. Going back and forth between chats doesn't ask the server each time. */
export async function fetchPinnedEdits(
  client: MatrixClient,
  roomId: string,
  eventId: string,
): Promise<readonly MatrixEvent[]> {
  const cache = caches.get(client) ?? watchPinnedEdits(client);
  const key = `${roomId} ${eventId}`;
  let fetched = cache.get(key);
  if (!fetched || Date.now() - fetched.at >= EDITS_CACHE_MS) {
    const page = client.fetchRelations(roomId, eventId, RelationType.Replace, null, { limit: 20 });
    fetched = { at: Date.now(), edits: page.then(({ chunk }) => chunk.map(client.getEventMapper())) };
    cache.set(key, fetched);
  }
  try {
    return await fetched.edits;
  } catch (error) {
    cache.delete(key);
    throw error;
  }
}

/** Edits that arrive later join the fetched ones, also while their chat isn't shown. */
function watchPinnedEdits(client: MatrixClient): Map<string, FetchedEdits> {
  const cache = new Map<string, FetchedEdits>();
  caches.set(client, cache);
  client.on(RoomEvent.Timeline, (event, room) => {
    // It may be one of the edits.
    if (event.isRedaction()) cache.clear();
    const target = editedEventId(event);
    const fetched = room && target && cache.get(`${room.roomId} ${target}`);
    if (!fetched) return;
    fetched.edits = fetched.edits.then(
      (edits) => [...edits.filter((edit) => edit.getId() !== event.getId()), event],
      () => [event],
    );
  });
  return cache;
}

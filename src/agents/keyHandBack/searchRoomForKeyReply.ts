import {
  Direction,
  EventType,
  type IEvent,
  type MatrixClient,
  type MatrixEvent,
  Method,
  type Room,
} from "matrix-js-sdk";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { findEarlierKeyReply, type KeyReply } from "./keyReplies.ts";

const PAGES = 8;
const PAGE_SIZE = 100;

/** By request: what the search through the history left unreadable. The client tries it again when a key arrives. */
const searched = new Map<string, readonly MatrixEvent[]>();

/**
 * Finds what the room holds for a request already. The server is asked for the history once: an answer that isn't there
 * can only arrive. The pages stay out of the room's timeline, where somebody may be reading.
 */
export async function searchRoomForKeyReply(
  client: MatrixClient,
  room: Room,
  request: MatrixEvent,
): Promise<KeyReply | undefined> {
  const requestId = request.getId() ?? "";
  const senders = [request.getSender() ?? "", room.myUserId];
  const find = (events: Iterable<MatrixEvent>) => findEarlierKeyReply(events, senders, request);

  const atHand = room.getLiveTimeline().getEvents().toReversed();
  await Promise.all(atHand.map((event) => client.decryptEventIfNeeded(event)));
  const known = searched.get(requestId);
  const reply = find(atHand) ?? find(known ?? []);
  if (reply || known) return reply;

  const unreadable: MatrixEvent[] = [];
  let from: string | undefined;
  for (let page = 0; page < PAGES; page += 1) {
    const { chunk, end } = await fetchPage(client, room.roomId, senders, from);
    const events = await Promise.all(chunk.map((raw) => toClearEvent(client, room.roomId, raw)));
    const earlier = find(events);
    if (earlier) return earlier;
    unreadable.push(...events.filter((event) => event.isDecryptionFailure()));
    if (!end) break;
    from = end;
  }
  searched.set(requestId, unreadable);
  return undefined;
}

function fetchPage(client: MatrixClient, roomId: string, senders: string[], from?: string) {
  return client.http.authedRequest<{ chunk: IEvent[]; end?: string }>(
    Method.Get,
    `/rooms/${encodeURIComponent(roomId)}/messages`,
    {
      dir: Direction.Backward,
      limit: String(PAGE_SIZE),
      filter: JSON.stringify({ senders, types: [EventType.RoomMessageEncrypted] }),
      ...(from && { from }),
    },
  );
}

import {
  Direction,
  EventType,
  type IEvent,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  Method,
  type Room,
} from "matrix-js-sdk";
import { untilAnswered } from "../../app/client/answers.ts";
import { placeAfter } from "../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { isInService } from "../threads/isInService.ts";
import { DECRYPTED_AT_ONCE } from "../threads/Thread.ts";
import { workThrough } from "../threads/workThrough.ts";
import { findEarlierKeyReply, type KeyReply } from "./keyReplies.ts";

const PAGE_SIZE = 100;

/** By request: what the search through the history left unreadable. The client tries it again when a key arrives. */
const searched = new Map<string, readonly MatrixEvent[]>();

/**
 * Finds what the room holds for a request already. The server is asked for the history once, back to its beginning: an
 * answer that isn't there can only arrive. The pages stay out of the room's timeline, where somebody may be reading.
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

  const isWanted = () => isInService(client) && room.getMyMembership() === KnownMembership.Join;
  const unreadable: MatrixEvent[] = [];
  const been = new Set<string>();
  let from: string | undefined;
  do {
    // A long chat takes a while, and the line may be lost meanwhile.
    const page = await untilAnswered(async () =>
      isWanted() ? await fetchPage(client, room.roomId, senders, from) : null,
    );
    if (!page) return undefined;
    const read = (raw: Partial<IEvent>) => toClearEvent(client, room.roomId, raw, { quiet: true });
    const events = await workThrough(page.chunk, read, DECRYPTED_AT_ONCE);
    const earlier = find(events);
    if (earlier) return earlier;
    unreadable.push(...events.filter((event) => event.isDecryptionFailure()));
    from = placeAfter(page, been);
  } while (from);
  searched.set(requestId, unreadable);
  return undefined;
}

async function fetchPage(client: MatrixClient, roomId: string, senders: string[], from?: string) {
  const { chunk, end } = await client.http.authedRequest<{ chunk: IEvent[]; end?: string }>(
    Method.Get,
    `/rooms/${encodeURIComponent(roomId)}/messages`,
    {
      dir: Direction.Backward,
      limit: String(PAGE_SIZE),
      filter: JSON.stringify({ senders, types: [EventType.RoomMessageEncrypted] }),
      ...(from && { from }),
    },
  );
  return { chunk, next_batch: end };
}

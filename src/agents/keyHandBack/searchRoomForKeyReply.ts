import {
  Direction,
  type EventTimeline,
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
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { isInService } from "../threads/isInService.ts";
import { DECRYPTED_AT_ONCE } from "../threads/Thread.ts";
import { workThrough } from "../threads/workThrough.ts";
import { findEarlierKeyReply, type KeyReply } from "./keyReplies.ts";

const PAGE_SIZE = 100;

/** What was read of a room for one of its agents, from the newest event back. */
interface History {
  /** Those that aren't messages, and what is unreadable: the client tries it again when a key arrives. */
  events: MatrixEvent[];
  been: Set<string>;
  /** Nothing once the beginning is reached. */
  next?: { from?: string };
}

/** A search goes on where the one before it ended. */
const inTurn = oneAfterAnother();

/** By agent. When the sync leaves messages out, the room gets another timeline, and its history is read anew. */
const histories = new WeakMap<EventTimeline, Map<string, History>>();

function historyOf(timeline: EventTimeline, agentId: string): History {
  const byAgent = histories.get(timeline) ?? new Map<string, History>();
  histories.set(timeline, byAgent);
  const history = byAgent.get(agentId) ?? { events: [], been: new Set(), next: {} };
  byAgent.set(agentId, history);
  return history;
}

/**
 * Finds what the room holds for a request already. The server is asked for the history once for all requests of an agent:
 * an answer that isn't there can only arrive. The pages stay out of the room's timeline, where somebody may be reading.
 */
export async function searchRoomForKeyReply(
  client: MatrixClient,
  room: Room,
  request: MatrixEvent,
): Promise<KeyReply | undefined> {
  const agentId = request.getSender() ?? "";
  const senders = [agentId, room.myUserId];
  const find = (events: Iterable<MatrixEvent>) => findEarlierKeyReply(events, senders, request);

  const timeline = room.getLiveTimeline();
  const atHand = timeline.getEvents().toReversed();
  await Promise.all(atHand.map((event) => client.decryptEventIfNeeded(event)));
  const reply = find(atHand);
  if (reply) return reply;

  const isWanted = () => isInService(client) && room.getMyMembership() === KnownMembership.Join;
  const read = (raw: Partial<IEvent>) => toClearEvent(client, room.roomId, raw, { quiet: true });
  const history = historyOf(timeline, agentId);
  return await inTurn(`${room.roomId} ${agentId}`, async () => {
    for (;;) {
      const earlier = find(history.events);
      if (earlier || !history.next) return earlier;
      const { from } = history.next;
      // A long chat takes a while, and the line may be lost meanwhile.
      const page = await untilAnswered(async () =>
        isWanted() ? await fetchPage(client, room.roomId, senders, from) : null,
      );
      if (!page) return undefined;
      const events = await workThrough(page.chunk, read, DECRYPTED_AT_ONCE);
      history.events.push(
        ...events.filter((event) => event.isDecryptionFailure() || event.getType() !== EventType.RoomMessage),
      );
      const next = placeAfter(page, history.been);
      history.next = next ? { from: next } : undefined;
    }
  });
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

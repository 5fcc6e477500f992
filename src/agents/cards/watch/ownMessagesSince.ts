import type { EventTimeline, MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { fetchOwnMessages } from "../../../app/client/events/fetchOwnMessages.ts";
import { oneAfterAnother } from "../../../app/waiting/oneAfterAnother.ts";
import type { RequestCard } from "../../../model/cards/requestCardsStore.ts";

/** An agent can date its card as far back as it likes. */
const MAX_PAGES = 40;

interface OwnMessages {
  events: MatrixEvent[];
  pages: number;
  /** How far back they go. */
  since: number;
  from?: string;
}

/** What was fetched, for as long as the sync leaves nothing out: what is new comes by itself. */
const fetched = new WeakMap<EventTimeline, OwnMessages>();
const inTurn = oneAfterAnother();

/**
 * What the user has written since a card was posted, maybe on another device: it may be answered there. A card can be found
 * by itself, long after the chat has moved on.
 */
export async function ownMessagesSince(
  client: MatrixClient,
  room: Room,
  { eventId, timestamp }: RequestCard,
): Promise<readonly MatrixEvent[]> {
  const timeline = room.getLiveTimeline();
  const loaded = timeline.getEvents();
  if (loaded.some((event) => event.getId() === eventId)) {
    const own = loaded.filter((event) => event.getSender() === client.getUserId() && event.getTs() >= timestamp);
    // The client decrypts a room's events one after another: an answer can still be in line when its card is filed.
    await Promise.all(own.map((event) => client.decryptEventIfNeeded(event)));
    return own;
  }
  return await inTurn(room.roomId, async () => {
    const own = fetched.get(timeline) ?? { events: [], pages: 0, since: Infinity };
    fetched.set(timeline, own);
    while (own.since > timestamp && own.pages < MAX_PAGES) {
      const { events, end } = await fetchOwnMessages(client, room.roomId, own.from);
      own.events.push(...events);
      own.pages += 1;
      own.from = end;
      own.since = end ? (events.at(-1)?.getTs() ?? own.since) : -Infinity;
    }
    return own.events;
  });
}

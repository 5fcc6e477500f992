import type { MatrixEvent, Room } from "matrix-js-sdk";
import { fetchReactionPage } from "../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";

/* Reactions come with the history. Those to a message from outside of what is loaded have to be asked for. */

const MAX_PAGES = 10;

/** By room, then by the message that was asked about. */
const found = new WeakMap<Room, Map<string, readonly MatrixEvent[]>>();

export const foundReactions = (room: Room): MatrixEvent[] => [...(found.get(room)?.values() ?? [])].flat();

/** Answers whether any of them was known. */
export function dropReactions(room: Room, deletedIds: ReadonlySet<string>): boolean {
  let dropped = false;
  for (const [eventId, reactions] of found.get(room) ?? []) {
    const left = reactions.filter((reaction) => !deletedIds.has(reaction.getId() ?? ""));
    if (left.length === reactions.length) continue;
    found.get(room)?.set(eventId, left);
    dropped = true;
  }
  return dropped;
}

/** Of the first message of a thread, those to its replies come too. */
export async function fetchReactions(room: Room, eventId: string): Promise<void> {
  const { client, roomId } = room;
  const reactions: MatrixEvent[] = [];
  let from: string | undefined;
  for (let page = 0; page === 0 || (from && page < MAX_PAGES); page += 1) {
    const { chunk = [], next_batch } = await fetchReactionPage(client, roomId, eventId, from);
    const events = await Promise.all(chunk.map((raw) => (raw ? toClearEvent(client, roomId, raw) : [])));
    reactions.unshift(...events.flat().toReversed());
    from = next_batch;
  }
  const known = found.get(room) ?? new Map<string, readonly MatrixEvent[]>();
  found.set(room, known.set(eventId, reactions));
}

import type { Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { keptThreadsGeneration } from "../../../model/threads/keptThreads.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { loadRoomThreads } from "../../threads/loading/loadRoomThreads.ts";
import { afterLastCall } from "../openChat.ts";

const DELAY_MS = 300;

/** By room whose chat was left: the newest event up to which its threads were counted right. */
const countedUpTo = new Map<string, { eventId?: string; generation: number }>();

/** Asks the server for a room's threads in a moment. If the chat is left before the answer, the next visit has to ask again. */
export function threadLister(room: Room, closed: AbortSignal): () => void {
  const { roomId } = room;
  let isListing = false;
  const listSoon = afterLastCall(closed, DELAY_MS, async () => {
    await loadRoomThreads(roomId, closed);
    isListing = false;
  });
  closed.addEventListener("abort", () => {
    const eventId = isListing ? undefined : room.getLiveTimeline().getEvents().at(-1)?.getId();
    countedUpTo.set(roomId, { eventId, generation: keptThreadsGeneration() });
  });
  return () => {
    isListing = true;
    listSoon();
  };
}

/** Whether replies may have been deleted since the chat was left. In which threads they stood, only the server knows. */
export function hasMissedDeletions(room: Room): boolean {
  const left = countedUpTo.get(room.roomId);
  if (!left || useThreadsStore.getState().getThreads(room.roomId).length === 0) return false;
  const events = room.getLiveTimeline().getEvents();
  const place = events.findLastIndex((event) => event.getId() === left.eventId);
  const hasMissedMore = place < 0 || left.generation !== keptThreadsGeneration();
  return hasMissedMore || events.slice(place + 1).some(redactionTargetId);
}

import { Direction, EventType } from "matrix-js-sdk";
import { decryptLoaded } from "../../../app/client/events/decryptLoaded.ts";
import { fetchEventContext } from "../../../app/client/events/eventContext.ts";
import { oneAfterAnother } from "../../../app/waiting/oneAfterAnother.ts";
import type { HistoryOutcome, OpenChat } from "../openChat.ts";
import { mergeOlderFragments } from "./fragments.ts";

/** By room: whatever adds to the start of its timeline takes turns, also across two visits of the chat. */
export const inHistoryTurn = oneAfterAnother();

/** Loads one page of older events from the server into the live timeline. */
export async function pageBack(chat: OpenChat, limit: number): Promise<HistoryOutcome> {
  const { client, room } = chat;
  mergeOlderFragments(room);
  if (!(await ensureBackToken(chat))) return "ended";

  const live = room.getLiveTimeline();
  const position = () => `${live.getEvents().length} ${live.getPaginationToken(Direction.Backward)}`;
  const before = position();
  const hasMore = await client.paginateEventTimeline(live, { backwards: true, limit });
  const isLinked = live.getNeighbouringTimeline(Direction.Backward) !== null;
  mergeOlderFragments(room);
  await decryptLoaded(client, live.getEvents());
  if (!hasMore) return "ended";
  if (isLinked || position() !== before) return "more";
  console.warn("[ChatView] History made no progress; stopping");
  return "failed";
}

/** A timeline that begins with kept events doesn't know where the server would go on. Answers whether it can. */
async function ensureBackToken({ client, room, roomId }: OpenChat): Promise<boolean> {
  const live = room.getLiveTimeline();
  if (live.getPaginationToken(Direction.Backward)) return true;
  const events = live.getEvents();
  if (events.some((event) => event.getType() === EventType.RoomCreate && event.isState())) return false;
  const oldestId = events[0]?.getId();
  if (!oldestId) return true;
  const { start } = await fetchEventContext(client, roomId, oldestId, 0);
  if (start) live.setPaginationToken(start, Direction.Backward);
  return Boolean(start);
}

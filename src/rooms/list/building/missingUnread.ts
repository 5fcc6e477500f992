import { type EventTimeline, type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import { type EventPage, fetchEventPage } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { serverCounts } from "../../../app/client/roomStore/serverCounts.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { isFromBlocked } from "../../../model/people/ignoredUsers.ts";
import { getLastReadTs, readPlace } from "../../../model/rooms/readPoint.ts";
import { touchRoom, touchRoomAt } from "../../../model/rooms/touchedRooms.ts";
import { addFetchedReplies, addFetchedRoot, findThreadRoot } from "../../../model/threads/fetchedReplies.ts";
import { listEarlierReplies, threadReplies, threadRootOf } from "../../../model/threads/threadReplies.ts";
import { countThreadUnread } from "../../../model/threads/unread/countThreadUnread.ts";
import { isMuted } from "../../../model/threads/unread/notifyLevel.ts";
import { threadReadUpTo, timeOf } from "../../../model/threads/unread/threadReadMarks.ts";
import { queueHistoryJob } from "../previews/historyQueue.ts";
import { pageBackUntil } from "../previews/previewBackfill.ts";
import { hasDoubtfulDeletions, hasMentionFurtherBack, isMoreThanServerCounts } from "./unreadCount.ts";

/*
 * A sync brings the last few events of a room. Which of the earlier ones count can't be told by the server's numbers alone:
 * threads have marks that it doesn't know, it has counted people who were blocked since, and it leaves out what came while
 * the chat was muted. Only where it counts more than is at hand, or has left out some of that, the rest is sent for. Where
 * unread replies are from before a gap, it is asked whether they still stand.
 */

const NEWEST_REPLIES = 50;
const NEWEST_THREADS = 50;

const loading = new Set<string>();
/** By the part of a room's history that began after its last gap: the threads that were looked into since. */
const lookedInto = new WeakMap<EventTimeline, Set<string>>();
/** The same parts, once it was asked which threads went on before them. */
const asked = new WeakSet<EventTimeline>();
/** By thread: how many replies the server counts that can't be had, such as deleted ones. */
const lackingForGood = new Map<string, number>();
/** By room: from which event on its history was searched. */
const searchedFrom = new Map<string, string | undefined>();

export function loadMissingUnread(client: MatrixClient, room: Room, unreadCount: number): void {
  const { roomId } = room;
  if (loading.has(roomId)) return;
  const threads = threadsToLookInto(room);
  // In a muted chat only mentions count, and of those the server knows.
  if (!isMuted(client, roomId)) threads.push(...threadsWrittenInElsewhere(room), ...outdatedThreads(client, room));
  const isPartial = searchedFrom.get(roomId) !== oldestId(room) && lacksMessages(client, room, unreadCount);
  // Of a chat that the user is done with, nobody goes looking for more.
  const lacksThreads = unreadCount > 0 && mayLackThreads(client, room);
  if (threads.length === 0 && !isPartial && !lacksThreads) return;
  loading.add(roomId);
  queueHistoryJob(`unread ${roomId}`, {
    urgent: false,
    activeAt: room.getLastActiveTimestamp(),
    async run() {
      try {
        if (lacksThreads) threads.push(...(await listForgottenThreads(client, room)));
        for (const rootId of new Set(threads)) await loadReplies(client, room, rootId);
        if (isPartial) {
          await pageBackUntil(client, room, () => readPlace(room).index >= 0);
          searchedFrom.set(roomId, oldestId(room));
        }
        touchRoom(roomId);
      } catch {
        touchRoomAt(roomId, Date.now());
      } finally {
        loading.delete(roomId);
      }
    },
  });
}

const oldestId = (room: Room) => room.getLiveTimeline().getEvents()[0]?.getId();

function lacksMessages(client: MatrixClient, room: Room, unreadCount: number): boolean {
  const { messages } = serverCounts(room.roomId);
  if (Math.max(messages, unreadCount) === 0 || readPlace(room).index >= 0) return false;
  if (unreadCount > messages && isMoreThanServerCounts(client, room)) return true;
  const mayMiscount = () => client.getIgnoredUsers().some((userId) => room.getMember(userId));
  return messages > 0 && (hasMentionFurtherBack(client, room) || hasDoubtfulDeletions(client, room) || mayMiscount());
}

/**
 * Those in which the server counts more replies than are at hand, or of which only the end is: who has begun them, or what
 * else makes them the user's, may stand further back.
 */
function threadsToLookInto(room: Room): string[] {
  const counted = [...serverCounts(room.roomId).threads.keys()];
  return counted.filter((rootId) => {
    const known = lackingForGood.get(rootId);
    const lacking = countLacking(room, rootId);
    if (known !== undefined && lacking < known) lackingForGood.set(rootId, Math.max(0, lacking));
    return lacking > (known ?? 0) || !(isWhole(room, rootId) || isLookedInto(room, rootId));
  });
}

/** Whether the server counts replies of which this device can't tell yet whether they wait for the user. */
export const hasUnknownThreads = (room: Room): boolean => threadsToLookInto(room).length > 0;

const isWhole = (room: Room, rootId: string) =>
  room.getUnfilteredTimelineSet().eventIdToTimeline(rootId) === room.getLiveTimeline();

const isLookedInto = (room: Room, rootId: string) => lookedInto.get(room.getLiveTimeline())?.has(rootId) === true;

/**
 * The user follows these since, with all that is unread there, and the server may have forgotten it by then. Who writes in
 * a thread that is open here has read it, as its mark says.
 */
function threadsWrittenInElsewhere(room: Room): string[] {
  const events = room.getLiveTimeline().getEvents();
  return events.flatMap((event) => {
    const rootId = event.getSender() === room.myUserId ? threadRootOf(event) : undefined;
    if (!rootId || event.getTs() <= threadReadUpTo(room, rootId)) return [];
    return isWhole(room, rootId) || isLookedInto(room, rootId) ? [] : rootId;
  });
}

/**
 * The server forgets the replies before a receipt for all threads. Those of a thread that the user has taken up after it, from
 * another device, are unread all the same, and their words there can stand before all that is loaded. That they have been in
 * the chat since, its own receipt says.
 */
function mayLackThreads(client: MatrixClient, room: Room): boolean {
  const timeline = room.getLiveTimeline();
  const [oldest] = timeline.getEvents();
  const receipt = room.getLastUnthreadedReceiptFor(room.myUserId);
  if (!oldest || !receipt || asked.has(timeline) || isMuted(client, room.roomId)) return false;
  return receipt.ts < Math.min(oldest.getTs(), getLastReadTs(room, room.myUserId));
}

async function listForgottenThreads(client: MatrixClient, room: Room): Promise<string[]> {
  const timeline = room.getLiveTimeline();
  const readAt = room.getLastUnthreadedReceiptFor(room.myUserId)?.ts ?? 0;
  const { chunk = [] } = await fetchEventPage(client, { roomId: room.roomId }, { limit: NEWEST_THREADS });
  asked.add(timeline);
  return chunk.flatMap((root) => {
    const rootId = root?.event_id;
    const thread: unknown = root?.unsigned?.["m.relations"]?.["m.thread"];
    const latest = isRecord(thread) && isRecord(thread.latest_event) ? thread.latest_event.origin_server_ts : undefined;
    if (!rootId || isWhole(room, rootId) || isLookedInto(room, rootId)) return [];
    return timeOf(latest) > Math.max(readAt, threadReadUpTo(room, rootId)) ? rootId : [];
  });
}

/** Those with unread replies from before a gap, in which they may have been deleted. */
function outdatedThreads(client: MatrixClient, room: Room): string[] {
  const roots = new Set(listEarlierReplies(room).map(threadRootOf));
  if (roots.size === 0) return [];
  return [...countThreadUnread(client, room).keys()].filter((id) => roots.has(id) && !isLookedInto(room, id));
}

/** How many more replies the server counts, since the last receipt for all threads, than this device holds. */
function countLacking(room: Room, rootId: string): number {
  const readAt = room.getLastUnthreadedReceiptFor(room.myUserId)?.ts ?? 0;
  const isCounted = (reply: MatrixEvent) => reply.getSender() !== room.myUserId && reply.getTs() > readAt;
  return (serverCounts(room.roomId).threads.get(rootId) ?? 0) - threadReplies(room, rootId).filter(isCounted).length;
}

async function loadReplies(client: MatrixClient, room: Room, rootId: string): Promise<void> {
  const { roomId } = room;
  const timeline = room.getLiveTimeline();
  // Replies that don't count may stand between those that do.
  const limit = NEWEST_REPLIES + (serverCounts(roomId).threads.get(rootId) ?? 0);
  try {
    const page = await fetchEventPage(client, { roomId, rootId }, { limit });
    const replies = (page.chunk ?? []).filter((raw) => raw !== null);
    addFetchedReplies(room, await Promise.all(replies.map((raw) => toClearEvent(client, roomId, raw))));
    const outdated = [findThreadRoot(room, rootId), ...vanishedReplies(client, room, rootId, page)];
    // Who began the thread decides whether it concerns the user, and with a deleted beginning a topic is gone.
    if (!findThreadRoot(room, rootId)) {
      addFetchedRoot(room, await toClearEvent(client, roomId, await client.fetchRoomEvent(roomId, rootId)));
    }
    await strikeOutDeleted(client, room, outdated);
  } catch (error) {
    // A thread can have begun before the user was let in.
    if (!isRefusal(error)) throw error;
  }
  lackingForGood.set(rootId, Math.max(0, countLacking(room, rootId)));
  lookedInto.set(timeline, new Set(lookedInto.get(timeline)).add(rootId));
}

/** Those at hand that the server lists no more. */
function vanishedReplies(client: MatrixClient, room: Room, rootId: string, page: EventPage): MatrixEvent[] {
  const ids = new Set(page.chunk?.map((raw) => raw?.event_id));
  const from = page.next_batch ? (page.chunk?.at(-1)?.origin_server_ts ?? 0) : 0;
  return threadReplies(room, rootId).filter(
    (reply) => !ids.has(reply.getId()) && reply.getTs() >= from && !isFromBlocked(client, reply),
  );
}

/** The client does so only with what is deleted while it listens. */
async function strikeOutDeleted(client: MatrixClient, room: Room, events: (MatrixEvent | undefined)[]): Promise<void> {
  const live = room.getLiveTimeline().getEvents();
  for (const event of events) {
    if (!event || event.isRedacted() || live.includes(event)) continue;
    const { unsigned } = await client.fetchRoomEvent(room.roomId, event.getId() ?? "");
    if (unsigned?.redacted_because) event.makeRedacted(new MatrixEvent(unsigned.redacted_because), room);
  }
}

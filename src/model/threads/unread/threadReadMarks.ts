import type { Room } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { isRecord } from "../../../app/values/isRecord.ts";

/* Replies don't move a room's read receipt, so threads have marks of their own in the user's records of the room. */

export const THREADS_READ = "com.wyndlark.threads_read";
/** Followed by the ID of the root. */
export const THREAD_READ_PREFIX = "com.wyndlark.thread_read.";

interface ThreadsReadMarks {
  /** Replies up to then are read in every thread. Without it, the room counts no replies at all. */
  since?: number;
  /** Marks of single threads, as older versions of the app wrote them. */
  read?: Readonly<Record<string, unknown>>;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface RoomAccountDataEvents {
    [THREADS_READ]: ThreadsReadMarks;
    [mark: `${typeof THREAD_READ_PREFIX}${string}`]: { ts: number };
  }
}

/** Anybody's app can write these marks. */
export const timeOf = (value: unknown): number => (typeof value === "number" ? value : 0);

export function getThreadsRead(room: Room): ThreadsReadMarks {
  const { since, read }: Record<string, unknown> = room.getAccountData(THREADS_READ)?.getContent() ?? {};
  return { since: timeOf(since) || undefined, read: isRecord(read) ? read : undefined };
}

/** The thread's own mark. */
export function threadReadUpTo(room: Room, rootId: string, marks = getThreadsRead(room)): number {
  const own: unknown = room.getAccountData(THREAD_READ_PREFIX + rootId)?.getContent().ts;
  return Math.max(timeOf(own), timeOf(marks.read?.[rootId]));
}

/** After when a thread's replies are unread; nothing in a room that doesn't count them yet. */
export function threadReadFrom(room: Room, rootId: string): number | undefined {
  const marks = getThreadsRead(room);
  return marks.since && Math.max(marks.since, threadReadUpTo(room, rootId, marks));
}

export function threadUnreadFrom(roomId: string, rootId: string): number {
  const room = getClient()?.getRoom(roomId);
  return (room && threadReadFrom(room, rootId)) ?? 0;
}

import { type MatrixClient, type MatrixEvent, Method, ReceiptType, type Room } from "matrix-js-sdk";
import { changeRoomAccountData } from "../../app/client/changeRoomAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { threadReplies } from "../../model/threads/threadReplies.ts";
import {
  THREAD_READ_PREFIX,
  THREADS_READ,
  threadReadUpTo,
  timeOf,
} from "../../model/threads/unread/threadReadMarks.ts";
import { takesReceipt } from "./sendRoomReadReceipt.ts";

/** Moves a thread's mark to its newest reply up to a time, and never back. */
export async function markThreadRead(client: MatrixClient, room: Room, rootId: string, upTo: number): Promise<void> {
  const ts = newestReply(room, rootId, upTo)?.getTs() ?? 0;
  if (threadReadUpTo(room, rootId) < ts) await writeThreadMark(client, room, rootId, ts);
}

/** The room may hold the mark already, before the server does. */
export async function writeThreadMark(client: MatrixClient, room: Room, rootId: string, ts: number): Promise<void> {
  await waitForInitialSync(client);
  await changeRoomAccountData(client, room, `${THREAD_READ_PREFIX}${rootId}`, (mark) =>
    timeOf(mark.ts) <= ts ? { ts } : undefined,
  );
}

export function newestReply(room: Room, rootId: string, upTo: number): MatrixEvent | undefined {
  const replies = threadReplies(room, rootId).filter((reply) => takesReceipt(room, reply) && reply.getTs() <= upTo);
  return replies.toSorted((one, other) => other.getTs() - one.getTs())[0];
}

/** For the server's own count, by which phones put a number on the app. */
export async function sendThreadReceipt(
  client: MatrixClient,
  roomId: string,
  rootId: string,
  replyId: string,
  type = ReceiptType.ReadPrivate,
): Promise<void> {
  const path = `/rooms/${encodeURIComponent(roomId)}/receipt/${type}/${encodeURIComponent(replyId)}`;
  await client.http.authedRequest(Method.Post, path, undefined, { thread_id: rootId });
}

/** At the first look into a room: what was replied before is never unread. Another device's first look stands. */
export async function startThreadsRead(client: MatrixClient, room: Room): Promise<void> {
  const lookedAt = Date.now();
  await waitForInitialSync(client);
  const events = room.getLiveTimeline().getEvents();
  // By a clock that is ahead, what is replied in the next minutes would count as read.
  const since = Math.min(lookedAt, Math.max(0, ...events.map((event) => event.getTs())));
  // The server counts the replies from a receipt for all threads on. Until it has one, it counts from the user's last entry
  // as a member, which a new name replaces: all that waited in the threads would be forgotten.
  const entry = room.getMember(room.myUserId)?.events.member;
  if (entry && !room.getLastUnthreadedReceiptFor(room.myUserId))
    await client.sendReceipt(entry, ReceiptType.ReadPrivate, {}, true);
  await changeRoomAccountData(client, room, THREADS_READ, (marks) =>
    timeOf(marks.since) ? undefined : { ...marks, since },
  );
}

/** Marks all threads of a room read up to a time. */
export async function raiseThreadsRead(client: MatrixClient, room: Room, since: number): Promise<void> {
  await waitForInitialSync(client);
  await changeRoomAccountData(client, room, THREADS_READ, (marks) =>
    timeOf(marks.since) < since ? { ...marks, since } : undefined,
  );
}

/*
 * Marks the threads of a room as read, both by receipts to the server and by marks in the room's
 * account data. newestAndActiveThreads supplies the time limit and extra threads for
 * markRoomThreadsRead, which sends the receipts and raises the room-wide mark together, then marks
 * singly what still counts. Failures are logged and turned into false, so one thread can't stop
 * the others.
 */
import { HTTPError, type MatrixClient, type MatrixEvent, type Room } from "matrix-js-sdk";
import { fetchEventPage } from "../../app/client/events/eventPages.ts";
import { serverCounts } from "../../app/client/roomStore/serverCounts.ts";
import { threadReplies, threadRootOf } from "../../model/threads/threadReplies.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { countThreadUnread } from "../../model/threads/unread/countThreadUnread.ts";
import { getThreadsRead } from "../../model/threads/unread/threadReadMarks.ts";
import { markThreadRead, newestReply, raiseThreadsRead, sendThreadReceipt } from "./moveThreadMarks.ts";

const NEWEST_REPLIES = 20;

/** The time of the newest event or known reply, and the threads whose last reply is somebody else's and new. */
export function newestAndActiveThreads(room: Room, events: readonly MatrixEvent[], me: string) {
  const summaries = useThreadsStore.getState().getThreads(room.roomId);
  const roots = new Set([
    ...events.flatMap((event) => threadRootOf(event) ?? []),
    ...summaries.map(({ rootEventId }) => rootEventId),
  ]);
  const since = getThreadsRead(room).since ?? 0;
  let newest = events.reduce((time, event) => Math.max(time, event.getTs()), 0);
  const active: string[] = [];
  for (const rootId of roots) {
    // A reply with a status is still being sent or has failed, so it can't set the time.
    const last = threadReplies(room, rootId)
      .filter((reply) => reply.status === null)
      .toSorted((one, other) => other.getTs() - one.getTs())[0];
    if (!last) continue;
    newest = Math.max(newest, last.getTs());
    // The user's own last reply still moves the newest time, but doesn't make its thread active.
    // With a mark at 100, somebody else's reply at 150 does; one at exactly 100 doesn't.
    if (last.getTs() > since && last.getSender() !== me) active.push(rootId);
  }
  return { newest, active };
}

/** Marks all threads of a room as read up to a time. Answers whether every write went through. */
export async function markRoomThreadsRead(
  client: MatrixClient,
  room: Room,
  readUpTo: number,
  active: readonly string[] = [],
): Promise<boolean> {
  // The set keeps a thread that is both counted by the server and active from getting two
  // receipts.
  const roots = new Set([...serverCounts(room.roomId).threads.keys(), ...active]);
  const receipts = await Promise.all([
    ...[...roots].map((rootId) => wentThrough(markThreadAtServer(client, room, rootId, readUpTo), "A thread")),
    wentThrough(raiseThreadsRead(client, room, readUpTo), "Older threads"),
  ]);
  // Counted only once the first batch has settled, so that just the threads still unread then get
  // a mark of their own.
  const stillUnread = [...countThreadUnread(client, room).keys()];
  const marks = await Promise.all(
    stillUnread.map((rootId) => wentThrough(markThreadRead(client, room, rootId, readUpTo), "A thread")),
  );
  return [...receipts, ...marks].every(Boolean);
}

function wentThrough(write: Promise<void>, what: string): Promise<boolean> {
  return write.then(
    () => true,
    (error: unknown) => {
      console.warn(`[Mark as read] ${what} stayed unread:`, error);
      return false;
    },
  );
}

/** The client's own receipts never name a thread. */
async function markThreadAtServer(client: MatrixClient, room: Room, rootId: string, readUpTo: number): Promise<void> {
  const replyId = await findNewestReply(client, room, rootId, readUpTo);
  if (replyId) await sendThreadReceipt(client, room.roomId, rootId, replyId);
}

async function findNewestReply(
  client: MatrixClient,
  room: Room,
  rootId: string,
  readUpTo: number,
): Promise<string | undefined> {
  try {
    const { chunk = [] } = await fetchEventPage(client, { roomId: room.roomId, rootId }, { limit: NEWEST_REPLIES });
    // Takes the first entry in the page's order that isn't past the limit. An entry without a time
    // counts as infinitely late, so it isn't picked for a finite limit. With no match, no receipt
    // is sent.
    return chunk.find((event) => (event?.origin_server_ts ?? Infinity) <= readUpTo)?.event_id;
  } catch (error) {
    // A thread that began before the user could read along is kept from them, but its new replies are counted.
    const isHidden = error instanceof HTTPError && error.httpStatus === 403;
    // Only a 403 falls back to the replies that the room holds. Other errors, or a 403 with no
    // fitting reply, are thrown on and make the thread count as failed.
    const newest = isHidden && newestReply(room, rootId, readUpTo)?.getId();
    if (!newest) throw error;
    return newest;
  }
}

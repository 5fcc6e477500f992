import type { MatrixClient, Room } from "matrix-js-sdk";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { dropDatabase, openDatabase, requestResult, transactionDone } from "../../app/storage/openDatabase.ts";
import { withTimeout } from "../../app/waiting/withTimeout.ts";
import { sealText, unsealText } from "../../security/sealKey.ts";
import { heldThread } from "./heldThreads.ts";
import { isInService } from "./isInService.ts";
import type { Thread, ThreadCopy } from "./Thread.ts";

/*
 * Long threads, as they were read last: the next start has them at once, and asks only for what is new. What was written in
 * an encrypted room never lies on the device in clear.
 */

const SAVE_DELAY_MS = 1000;
/** The server has them all as well. */
const READ_LIMIT_MS = 3000;
const STORE = "threads";

const databaseName = (userId: string): string => `wyndlark-threads:${userId}`;
/** The rooms' IDs have no blanks. */
const keyOf = (roomId: string, rootId: string): string => `${roomId} ${rootId}`;
const keysOf = (roomId: string): IDBKeyRange => IDBKeyRange.bound(keyOf(roomId, ""), keyOf(roomId, "\uFFFF"));

/** What the device has of each. At most starts, nothing is new. */
const keptTexts = new WeakMap<Thread, string>();

/** Closed after each use: nothing then holds up the deletion at a sign-out. */
async function withCopies<Result>(
  userId: string,
  mode: IDBTransactionMode,
  ask: (copies: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  const database = await openDatabase(databaseName(userId), 1, (created) => created.createObjectStore(STORE));
  try {
    const transaction = database.transaction(STORE, mode);
    const asked = requestResult(ask(transaction.objectStore(STORE)));
    const [result] = await Promise.all([asked, transactionDone(transaction)]);
    return result;
  } finally {
    database.close();
  }
}

/** Gives the threads that weren't read in this page yet. Where the device keeps nothing, there are none. */
export async function takeThreadCopies(client: MatrixClient, room: Room): Promise<Thread[]> {
  const reading = readCopies(client.getSafeUserId(), room.roomId);
  const copies = await withTimeout(reading, READ_LIMIT_MS, "Reading the kept threads").catch(() => []);
  if (!isInService(client)) return [];
  return copies.flatMap((text) => {
    const copy: ThreadCopy = JSON.parse(text);
    const thread = heldThread(client, room, copy.root.id);
    if (!thread.takeCopy(copy)) return [];
    keptTexts.set(thread, text);
    return thread;
  });
}

async function readCopies(userId: string, roomId: string): Promise<string[]> {
  const kept = await withCopies<unknown[]>(userId, "readonly", (copies) => copies.getAll(keysOf(roomId)));
  const opened = await Promise.all(kept.map((sealed) => typeof sealed === "string" && unsealText(userId, sealed)));
  return opened.filter((text) => typeof text === "string");
}

const planned = new Set<string>();

/** Soon, and then as the thread is by that time. */
export function keepThreadCopy({ client, roomId }: Room, thread: Thread): void {
  const key = keyOf(roomId, thread.rootId);
  if (planned.has(key)) return;
  planned.add(key);
  setTimeout(() => {
    planned.delete(key);
    // The next start reads it from the server, then.
    save(client.getSafeUserId(), key, thread).catch((error: unknown) =>
      console.warn("[threads] Couldn't keep a thread on the device:", error),
    );
  }, SAVE_DELAY_MS);
}

async function save(userId: string, key: string, thread: Thread): Promise<void> {
  const isSignedIn = () => useSessionStore.getState().userId === userId;
  if (!isSignedIn()) return;
  if (thread.isGone) return await withCopies(userId, "readwrite", (copies) => copies.delete(key));
  const copy = thread.toCopy();
  const text = copy && JSON.stringify(copy);
  if (!text || keptTexts.get(thread) === text) return;
  const sealed = await sealText(userId, text);
  if (!sealed || !isSignedIn()) return;
  await withCopies(userId, "readwrite", (copies) => copies.put(sealed, key));
  keptTexts.set(thread, text);
}

/** Of a room that the user has left. */
export async function dropThreadCopies(userId: string, roomId: string): Promise<void> {
  await withCopies(userId, "readwrite", (copies) => copies.delete(keysOf(roomId))).catch(() => undefined);
}

/** When a user signs out. It doesn't wait for another tab that holds the database. */
export async function forgetThreadCopies(userId: string | null | undefined): Promise<void> {
  if (!userId || typeof indexedDB === "undefined") return;
  await dropDatabase(databaseName(userId));
}

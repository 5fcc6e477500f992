import type { IEvent, MatrixClient, Room } from "matrix-js-sdk";
import { fetchEventPage, placeAfter } from "../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { forgetThreads, heldThread } from "./heldThreads.ts";
import { isInService } from "./isInService.ts";
import { DECRYPTED_AT_ONCE, type Thread } from "./Thread.ts";
import { countedThread } from "./threadEvent.ts";
import { workThrough } from "./workThrough.ts";

const PAGE_SIZE = 50;
/** Beyond these, a thread is only looked into when its first message says what it is. */
const RECENT_PAGES = 10;

interface ListedThread {
  /** Its root has been read. */
  thread: Thread;
  /** The newest reply. */
  latestId: string;
  /** Few others have a later reply. */
  isRecent: boolean;
}

interface ThreadList {
  /** By the ID of the root. */
  threads: ReadonlyMap<string, ListedThread>;
  /** It was read to its end. */
  isWhole: boolean;
  /** Why it wasn't. */
  error?: unknown;
  /** The sync has left out messages since the page began: deletions may be among them. */
  afterGap?: boolean;
}

interface Listing {
  list: ThreadList;
  running?: Promise<ThreadList>;
}

const listings = new WeakMap<MatrixClient, Map<string, Listing>>();

function listingsOf(client: MatrixClient): Map<string, Listing> {
  const byRoom = listings.get(client) ?? new Map<string, Listing>();
  listings.set(client, byRoom);
  return byRoom;
}

function listingOf(client: MatrixClient, roomId: string): Listing {
  const byRoom = listingsOf(client);
  const listing = byRoom.get(roomId) ?? { list: { threads: new Map(), isWhole: false } };
  byRoom.set(roomId, listing);
  return listing;
}

/** The same object until the sync leaves out messages of the room: what was read of it before that may be outdated. */
export function roomEra(client: MatrixClient, roomId: string): object {
  return listingOf(client, roomId);
}

/**
 * A room's threads, as topics and goals share them: read once, and after that only when asked `again`. Never fails: the
 * list then holds what came before the error.
 */
export async function listRoomThreads(client: MatrixClient, room: Room, { again = false } = {}): Promise<ThreadList> {
  const listing = listingOf(client, room.roomId);
  if (listing.list.isWhole && !again && !listing.running) return listing.list;
  listing.running ??= readList(client, room, listing.list);
  listing.list = await listing.running;
  listing.running = undefined;
  return listing.list;
}

/** After a gap in the sync: the list, and with it all that was read of the threads, may be outdated. */
export function forgetRoomThreads(client: MatrixClient, roomId: string): void {
  listingsOf(client).set(roomId, { list: { threads: new Map(), isWhole: false, afterGap: true } });
  forgetThreads(client, roomId);
}

/** The thread with the newest reply comes first, so the first page without a change ends the search for changes. */
async function readList(client: MatrixClient, room: Room, known: ThreadList): Promise<ThreadList> {
  const threads = new Map(known.threads);
  const { afterGap } = known;
  const been = new Set<string>();
  let from: string | undefined;
  try {
    for (let pages = 0; ; pages += 1) {
      const page = await fetchEventPage(client, { roomId: room.roomId }, { limit: PAGE_SIZE, from });
      const roots = (page.chunk ?? []).filter((root) => root !== null);
      const news = roots.filter((root) => threads.get(root.event_id ?? "")?.latestId !== countedThread(root).latestId);
      if (!isInService(client)) return { threads, isWhole: false, afterGap };
      const read = async (root: Partial<IEvent>): Promise<ListedThread> => ({
        thread: await readRoot(client, room, root),
        latestId: countedThread(root).latestId,
        isRecent: pages < RECENT_PAGES,
      });
      for (const listed of await workThrough(news, read, DECRYPTED_AT_ONCE)) threads.set(listed.thread.rootId, listed);
      from = placeAfter(page, been);
      if (!from || (known.isWhole && news.length === 0)) return { threads, isWhole: true, afterGap };
    }
  } catch (error) {
    return { threads, isWhole: false, afterGap, error };
  }
}

async function readRoot(client: MatrixClient, room: Room, raw: Partial<IEvent>): Promise<Thread> {
  const thread = heldThread(client, room, raw.event_id ?? "");
  await thread.takeRoot(await toClearEvent(client, room.roomId, raw, { quiet: true }));
  return thread;
}

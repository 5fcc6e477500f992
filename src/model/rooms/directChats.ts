import { EventType, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";

/** The IDs of the direct chats with each user, as the account lists them. */
export type DirectChats = ReadonlyMap<string, readonly string[]>;

type DirectContent = Record<string, string[]>;

const NO_CHATS = { byUser: new Map<string, string[]>(), all: new Set<string>() };
/** Every row of the chat list asks; the list is read once for each version of it. */
const readLists = new WeakMap<MatrixEvent, typeof NO_CHATS>();

export function readDirectChats(client: MatrixClient): DirectChats {
  return directLists(client).byUser;
}

export function directRoomsWith(client: MatrixClient, userId: string): readonly string[] {
  return readDirectChats(client).get(userId) ?? [];
}

/** Under whomever. */
export function isListedAsDirect(client: MatrixClient, roomId: string): boolean {
  return directLists(client).all.has(roomId);
}

/** Files a room as the direct chat with somebody else. Listed under the user's own ID, it would pass as their notes. */
export async function recordDMInMDirect(client: MatrixClient, roomId: string, userId: string): Promise<void> {
  const me = client.getUserId();
  if (!me || me === userId) return;
  await changeDirectChats(client, (content) => {
    const rooms = roomIdsOf(content[userId]);
    const filed = rooms.includes(roomId) ? content : { ...content, [userId]: [...rooms, roomId] };
    return withoutRooms(filed, me, [roomId]);
  });
}

export async function removeFromMDirect(
  client: MatrixClient,
  userId: string,
  roomIds: readonly string[],
): Promise<void> {
  await changeDirectChats(client, (content) => withoutRooms(content, userId, roomIds));
}

/** Not before the server has answered: a write from the kept copy would drop what other devices have added since. */
async function changeDirectChats(
  client: MatrixClient,
  change: (content: DirectContent) => DirectContent,
): Promise<void> {
  await waitForInitialSync(client);
  await changeAccountData(client, EventType.Direct, (content) => {
    const changed = change(content);
    return changed === content ? undefined : changed;
  });
}

function withoutRooms(content: DirectContent, userId: string, roomIds: readonly string[]): DirectContent {
  const listed = roomIdsOf(content[userId]);
  const left = listed.filter((roomId) => !roomIds.includes(roomId));
  if (left.length === listed.length) return content;
  return left.length > 0 ? { ...content, [userId]: left } : withoutKey(content, userId);
}

/** Any client of the user writes this record. */
function roomIdsOf(list: unknown): string[] {
  return Array.isArray(list) ? list.filter((roomId) => typeof roomId === "string") : [];
}

function directLists(client: MatrixClient): typeof NO_CHATS {
  const event = client.getAccountData(EventType.Direct);
  if (!event) return NO_CHATS;
  const known = readLists.get(event);
  if (known) return known;
  const byUser = new Map(Object.entries(event.getContent()).map(([userId, list]) => [userId, roomIdsOf(list)]));
  const lists = { byUser, all: new Set([...byUser.values()].flat()) };
  readLists.set(event, lists);
  return lists;
}

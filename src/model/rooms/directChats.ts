import { EventType, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";

/** The IDs of the direct chats with each user, as the account lists them. */
export type DirectChats = ReadonlyMap<string, readonly string[]>;

const NO_CHATS = { byUser: new Map<string, string[]>(), usersOf: new Map<string, string[]>() };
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
  return listedUsersOf(client, roomId).length > 0;
}

/** Other apps list a chat of several people under each of them. The user's notes are listed under the user. */
export function listedUsersOf(client: MatrixClient, roomId: string): readonly string[] {
  return directLists(client).usersOf.get(roomId) ?? [];
}

/** The other side of a direct chat by the account's word, which is there before the room's members are. */
export function listedPartnerOf(client: MatrixClient, roomId: string): string | undefined {
  const userId = listedUsersOf(client, roomId).at(-1);
  return userId === client.getUserId() ? undefined : userId;
}

/** Any client of the user writes this record. */
export function roomIdsOf(list: unknown): string[] {
  return Array.isArray(list) ? list.filter((roomId) => typeof roomId === "string") : [];
}

function directLists(client: MatrixClient): typeof NO_CHATS {
  const event = client.getAccountData(EventType.Direct);
  if (!event) return NO_CHATS;
  const known = readLists.get(event);
  if (known) return known;
  const byUser = new Map(Object.entries(event.getContent()).map(([userId, list]) => [userId, roomIdsOf(list)]));
  const usersOf = new Map<string, string[]>();
  for (const [userId, roomIds] of byUser) {
    for (const roomId of roomIds) usersOf.set(roomId, [...(usersOf.get(roomId) ?? []), userId]);
  }
  const lists = { byUser, usersOf };
  readLists.set(event, lists);
  return lists;
}

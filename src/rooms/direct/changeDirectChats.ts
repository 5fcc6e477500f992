import { EventType, type MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";
import { roomIdsOf } from "../../model/rooms/directChats.ts";

type DirectContent = Record<string, string[]>;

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

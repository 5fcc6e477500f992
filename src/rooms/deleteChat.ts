import { KnownMembership, type MatrixClient, RoomEvent } from "matrix-js-sdk";
import { withRateLimitRetry } from "../app/client/rateLimit.ts";
import { waitForInitialSync } from "../app/client/waitForInitialSync.ts";
import { dropMessagesTo } from "../media/sending/own/withdrawOwnMessage.ts";
import type { ChatListRoom } from "../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../model/rooms/roomsStore.ts";
import { isSilentTwin, twinsOf } from "./direct/silentTwins.ts";
import { forgetNotesToSelfRoom } from "./notesToSelf.ts";

const LEAVE_ECHO_LIMIT_MS = 10_000;

/** Leaves a chat and removes it from the user's account. The others keep their messages. */
export async function deleteChat(
  client: MatrixClient,
  { roomId, isSelf }: Pick<ChatListRoom, "roomId" | "isSelf">,
): Promise<void> {
  const room = client.getRoom(roomId);
  // It would show up in place of the deleted one.
  const twins = room ? twinsOf(client, room).filter((twin) => isSilentTwin(client, twin)) : [];
  for (const twin of twins) await withRateLimitRetry(() => client.leave(twin.roomId));
  await leaveChat(client, roomId);
  if (isSelf) await forgetNotesToSelfRoom(client, roomId);
  await client.forget(roomId);
  useRoomsStore.getState().removeRoom(roomId);
}

/** Settles when the room may be forgotten. */
export async function leaveChat(client: MatrixClient, roomId: string): Promise<void> {
  // The kept list shows chats that the client has yet to load. Before it has, it couldn't hear of the leaving.
  if (!client.getRoom(roomId)) await waitForInitialSync(client);
  await withRateLimitRetry(() => client.leave(roomId));
  dropMessagesTo(client, roomId);
  await waitUntilLeft(client, roomId);
}

/** Of a room that is forgotten before the leaving has come by sync, no device would ever hear that it was left. */
function waitUntilLeft(client: MatrixClient, roomId: string): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      client.off(RoomEvent.MyMembership, check);
      resolve();
    };
    const check = () => {
      const room = client.getRoom(roomId);
      if (!room || room.getMyMembership() === KnownMembership.Leave) finish();
    };
    const timer = setTimeout(finish, LEAVE_ECHO_LIMIT_MS);
    client.on(RoomEvent.MyMembership, check);
    check();
  });
}

import { KnownMembership, type MatrixClient, type Room, RoomEvent } from "matrix-js-sdk";
import { withRateLimitRetry } from "../app/client/rateLimit.ts";
import { waitForInitialSync } from "../app/client/waitForInitialSync.ts";
import { dropMessagesTo } from "../media/sending/own/withdrawOwnMessage.ts";
import type { ChatListRoom } from "../model/rooms/chatListRoom.ts";
import { predecessorsOf } from "../model/rooms/deadEnd.ts";
import { useRoomsStore } from "../model/rooms/roomsStore.ts";
import { isSilentTwin, twinsOf } from "./direct/silentTwins.ts";
import { forgetNotesToSelfRoom } from "./notesToSelf.ts";

const LEAVE_ECHO_LIMIT_MS = 10_000;

/** Leaves a chat and removes it from the user's account. The others keep their messages. */
export async function deleteChat(
  client: MatrixClient,
  { roomId, isSelf }: Pick<ChatListRoom, "roomId" | "isSelf">,
): Promise<void> {
  await leaveChat(client, roomId);
  await untilLeft(client, roomId);
  if (isSelf) await forgetNotesToSelfRoom(client, roomId);
  await client.forget(roomId);
  useRoomsStore.getState().removeRoom(roomId);
}

/** Goes out of a chat, and of those that would show up in its place. */
export async function leaveChat(client: MatrixClient, roomId: string): Promise<void> {
  // The kept list shows chats that the client has yet to load. Before it has, it couldn't hear of the leaving.
  if (!client.getRoom(roomId)) await waitForInitialSync(client);
  const room = client.getRoom(roomId);
  for (const left of [...(room ? hiddenBehind(client, room) : []), roomId]) {
    await withRateLimitRetry(() => client.leave(left));
    dropMessagesTo(client, left);
  }
}

function hiddenBehind(client: MatrixClient, room: Room): string[] {
  const twins = twinsOf(client, room).filter((twin) => isSilentTwin(client, twin));
  return [...twins, ...predecessorsOf(room)].map(({ roomId }) => roomId);
}

/** Of a room that is forgotten before the leaving has come by sync, no device would ever hear that it was left. */
export function untilLeft(client: MatrixClient, roomId: string): Promise<void> {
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

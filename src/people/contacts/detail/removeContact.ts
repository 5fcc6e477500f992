import type { MatrixClient } from "matrix-js-sdk";
import { waitForInitialSync } from "../../../app/client/waitForInitialSync.ts";
import { directRoomsWith } from "../../../model/rooms/directChats.ts";
import { isJoined, isPrivateWith } from "../../../model/rooms/findDirectChats.ts";
import { leaveChat, untilLeft } from "../../../rooms/deleteChat.ts";
import { removeFromMDirect } from "../../../rooms/direct/changeDirectChats.ts";

/** Leaves the direct chats with somebody. One that can't be left stays listed, so that the user can try again. */
export async function removeContact(client: MatrixClient, userId: string): Promise<void> {
  await waitForInitialSync(client);
  const listed = directRoomsWith(client, userId);
  const gone: string[] = [];
  for (const roomId of listed) {
    if (await getOutOf(client, roomId, userId)) gone.push(roomId);
  }
  await removeFromMDirect(client, userId, gone);
  if (gone.length < listed.length) throw new Error("A direct chat could not be left");
}

async function getOutOf(client: MatrixClient, roomId: string, userId: string): Promise<boolean> {
  const room = client.getRoom(roomId);
  // Any client may have listed a group under one of its members.
  if (!room || !isJoined(room) || !isPrivateWith(room, userId)) return true;
  let left = false;
  try {
    await leaveChat(client, roomId);
    left = true;
    await untilLeft(client, roomId);
    await client.forget(roomId);
  } catch (error) {
    // A chat that is left but not forgotten shows nowhere.
    console.warn("[ContactDetail] Failed to leave/forget room:", error);
  }
  return left;
}

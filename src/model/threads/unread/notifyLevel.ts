import type { MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../../app/client/changeAccountData.ts";
import { waitForInitialSync } from "../../../app/client/waitForInitialSync.ts";
import { oneAfterAnother } from "../../../app/waiting/oneAfterAnother.ts";

/** The groups in which every message notifies. */
export const ALL_CHATS_EVENT_TYPE = "im.wyndlark.all_chats";

/** "needed": only what concerns the user. */
export type RoomNotifyLevel = "mute" | "all" | "needed";

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [ALL_CHATS_EVENT_TYPE]: { rooms: string[] };
  }
}

const inTurn = oneAfterAnother();

export function getAllChatsRooms(client: MatrixClient): string[] {
  const rooms: unknown = client.getAccountData(ALL_CHATS_EVENT_TYPE)?.getContent().rooms;
  return Array.isArray(rooms) ? rooms.filter((room): room is string => typeof room === "string") : [];
}

/** A mute in the chat list leaves that list as it is, and comes before it. */
export function notifiesOfAll(client: MatrixClient, roomId: string): boolean {
  return getAllChatsRooms(client).includes(roomId) && !isMuted(client, roomId);
}

export function getRoomNotifyLevel(client: MatrixClient, roomId: string): RoomNotifyLevel {
  if (isMuted(client, roomId)) return "mute";
  return isChatOfTwo(client, roomId) || getAllChatsRooms(client).includes(roomId) ? "all" : "needed";
}

/** Both writes settle only when the client holds their result, so the level reads right at once afterwards. */
export async function setRoomNotifyLevel(client: MatrixClient, roomId: string, level: RoomNotifyLevel): Promise<void> {
  await inTurn(roomId, async () => {
    await waitForInitialSync(client);
    // Brings the client's copy up to date; without an answer that copy will do.
    await client.getPushRules().catch(() => undefined);
    const mute = level === "mute";
    if (mute !== isMuted(client, roomId)) await client.setRoomMutePushRule("global", roomId, mute);
    const listed = level === "all" && !isChatOfTwo(client, roomId);
    await changeAccountData(client, ALL_CHATS_EVENT_TYPE, () => {
      const rooms = getAllChatsRooms(client);
      if (rooms.includes(roomId) === listed) return undefined;
      return { rooms: listed ? [...rooms, roomId] : rooms.filter((room) => room !== roomId) };
    });
  });
}

/** False while the client has no push rules yet. */
export function isMuted(client: MatrixClient, roomId: string): boolean {
  const actions: readonly unknown[] = (client.pushRules && client.getRoomPushRule("global", roomId)?.actions) ?? [];
  return actions.includes("dont_notify");
}

function isChatOfTwo(client: MatrixClient, roomId: string): boolean {
  return (client.getRoom(roomId)?.getJoinedMemberCount() ?? Infinity) <= 2;
}

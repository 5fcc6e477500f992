import type { MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import {
  ALL_CHATS_EVENT_TYPE,
  isChatOfTwo,
  parseAllChatsRooms,
  type RoomNotifyLevel,
} from "../../model/threads/unread/notifyLevel.ts";
import { setMuted } from "../setMuted.ts";

const inTurn = oneAfterAnother();

/** Both writes settle only when the client holds their result, so the level reads right at once afterwards. */
export async function setRoomNotifyLevel(client: MatrixClient, roomId: string, level: RoomNotifyLevel): Promise<void> {
  await inTurn(roomId, async () => {
    await waitForInitialSync(client);
    // Brings the client's copy up to date; without an answer that copy will do.
    await client.getPushRules().catch(() => undefined);
    await setMuted(client, roomId, level === "mute");
    const listed = level === "all" && !isChatOfTwo(client, roomId);
    await changeAccountData(client, ALL_CHATS_EVENT_TYPE, (content) => {
      const rooms = parseAllChatsRooms(content);
      if (rooms.includes(roomId) === listed) return undefined;
      return { rooms: listed ? [...rooms, roomId] : rooms.filter((room) => room !== roomId) };
    });
  });
}

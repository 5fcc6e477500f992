import { EventType, type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import { changeRoomAccountData } from "../app/client/changeRoomAccountData.ts";
import { waitForInitialSync } from "../app/client/waitForInitialSync.ts";
import type { ChatListRoom } from "../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../model/rooms/roomsStore.ts";
import { touchRoom } from "../model/rooms/touchedRooms.ts";
import { translate } from "../text/translate.ts";
import { markRoomRead } from "./readState/markRoomRead.ts";
import { NOTHING_UNREAD, savePendingRead } from "./readState/pendingReads.ts";
import { writeRoomPreferences } from "./roomPreferences.ts";
import { setMuted } from "./setMuted.ts";

export type RoomFlag = "muted" | "pinned" | "archived" | "unread";

const PIN_TAG = "m.favourite";
const PIN_PLACE = { order: 0.5 };

/** Sets a flag in the user's account, and shows it in the row without waiting for the server's echo. */
export async function setRoomFlag(client: MatrixClient, roomId: string, flag: RoomFlag, value: boolean): Promise<void> {
  // The kept copy may hold other flags, and fewer messages to mark as read.
  await waitForInitialSync(client, { watched: true });
  const room = client.getRoom(roomId);
  if (!room) throw new Error(translate("shared.errors.chatGone"));
  const changes = await writeFlag(client, room, flag, value);
  useRoomsStore.getState().updateRoom(roomId, changes);
  // A message that came meanwhile is unread.
  if (flag === "unread" && !value) touchRoom(roomId);
}

async function writeFlag(
  client: MatrixClient,
  room: Room,
  flag: RoomFlag,
  on: boolean,
): Promise<Partial<ChatListRoom>> {
  const { roomId } = room;
  switch (flag) {
    case "muted":
      await setMuted(client, roomId, on);
      return { isMuted: on };
    case "pinned":
      await (on ? client.setRoomTag(roomId, PIN_TAG, PIN_PLACE) : client.deleteRoomTag(roomId, PIN_TAG));
      holdPin(room, on);
      return { isPinned: on };
    case "archived":
      await writeRoomPreferences(client, room, { archived: on });
      return { isArchived: on };
    case "unread":
      await (on ? markRoomUnread(client, room) : markRoomRead(client, room));
      return on ? { isMarkedUnread: true } : NOTHING_UNREAD;
  }
}

async function markRoomUnread(client: MatrixClient, room: Room): Promise<void> {
  savePendingRead(room.myUserId, room.roomId, null);
  // The room holds it at once: whoever opens the chat before the echo would else not take the mark away.
  await changeRoomAccountData(client, room, EventType.MarkedUnread, () => ({ unread: true }));
}

/** The room learns of it by the server's echo only: until then, any news of it would show the row as it was. */
function holdPin(room: Room, on: boolean): void {
  const { [PIN_TAG]: _before, ...others } = room.tags;
  const tags = on ? { ...others, [PIN_TAG]: PIN_PLACE } : others;
  room.addTags(new MatrixEvent({ type: EventType.Tag, content: { tags } }));
}

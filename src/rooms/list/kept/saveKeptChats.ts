import { writeKeptData } from "../../../app/storage/keptUserData.ts";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { allRooms, useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { withPendingReads } from "../../readState/pendingReads.ts";
import { sealPreview } from "./sealedPreviews.ts";

const SAVE_DELAY_MS = 1000;

/** Writes the list to the device after its changes, at most once a second, until the answer is called. */
export function keepChatsOnDevice(userId: string): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // One after another: a slow save must not land on a later one.
  let saving = Promise.resolve();
  const unsubscribe = useRoomsStore.subscribe((now, before) => {
    if (now.rooms === before.rooms) return;
    timer ??= setTimeout(() => {
      timer = undefined;
      saving = saving.then(() => saveChatsToDevice(userId));
    }, SAVE_DELAY_MS);
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}

async function saveChatsToDevice(userId: string): Promise<void> {
  const rows = await Promise.all(allRooms(useRoomsStore.getState()).map((row) => sealRow(userId, row)));
  writeKeptData("chats", userId, withPendingReads(userId, rows.map(withCurrentCount)));
}

async function sealRow(userId: string, row: ChatListRoom): Promise<ChatListRoom> {
  return row.encrypted && row.lastMessage ? { ...row, lastMessage: await sealPreview(userId, row.lastMessage) } : row;
}

/** The chat may have been read during the sealing. */
function withCurrentCount(row: ChatListRoom): ChatListRoom {
  const { unreadCount, isMarkedUnread, mentionsMe } = useRoomsStore.getState().rooms[row.roomId] ?? row;
  return { ...row, unreadCount, isMarkedUnread, mentionsMe };
}

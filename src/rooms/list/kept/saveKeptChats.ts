import { readKeptData, writeKeptData } from "../../../app/storage/keptUserData.ts";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { allRooms, useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { withPendingReads } from "../../readState/pendingReads.ts";
import { readKeptChats } from "./readKeptChats.ts";
import { sealPreview } from "./sealedPreviews.ts";

const SAVE_DELAY_MS = 1000;

/**
 * Writes the list to the device after its changes, at most once a second, until the answer is called. A page that ends
 * before that still writes what the user has set and read.
 */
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
  const onHidden = () => document.hidden && timer && saveStatesToDevice(userId);
  document.addEventListener("visibilitychange", onHidden);
  return () => {
    unsubscribe();
    clearTimeout(timer);
    document.removeEventListener("visibilitychange", onHidden);
  };
}

/** Without the previews: sealing takes longer than a page that ends has. */
function saveStatesToDevice(userId: string): void {
  const rows = readKeptChats(readKeptData("chats", userId));
  writeKeptData("chats", userId, withPendingReads(userId, rows.map(withCurrentState)));
}

async function saveChatsToDevice(userId: string): Promise<void> {
  const rows = await Promise.all(allRooms(useRoomsStore.getState()).map((row) => sealRow(userId, row)));
  writeKeptData("chats", userId, withPendingReads(userId, rows.map(withCurrentState)));
}

async function sealRow(userId: string, row: ChatListRoom): Promise<ChatListRoom> {
  return row.encrypted && row.lastMessage ? { ...row, lastMessage: await sealPreview(userId, row.lastMessage) } : row;
}

/** The chat may have been read, or pinned, since the row was taken. */
function withCurrentState(row: ChatListRoom): ChatListRoom {
  return { ...row, ...useRoomsStore.getState().rooms[row.roomId], lastMessage: row.lastMessage };
}

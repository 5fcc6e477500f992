/*
 * Expresses each action on folders as a function from the old list to the new one and hands it to
 * writeFolders. That runs it over the list on screen as well as the account's, possibly several
 * times, so a repeat must change nothing. Folders that an action doesn't touch stay the same
 * objects, by which writeFolders tells what to take back.
 */
import { type ChatFolder, folderName } from "./chatFolders.ts";
import { writeFolders } from "./foldersSync.ts";

/** Gives the new folder's ID. */
export async function createFolder(
  name: string,
  roomIds: readonly string[] = [],
  cancelled?: AbortSignal,
): Promise<string> {
  // Built outside the change, so each run carries the same ID and a repeat finds the folder
  // already there.
  const folder = { id: makeFolderId(), name: folderName(name), rooms: [...new Set(roomIds)] };
  await writeFolders(
    (folders) => (folders.some(({ id }) => id === folder.id) ? folders : [...folders, folder]),
    cancelled,
  );
  return folder.id;
}

export function renameFolder(folderId: string, name: string, cancelled?: AbortSignal): Promise<void> {
  return changeFolder(folderId, (folder) => ({ ...folder, name: folderName(name) }), cancelled);
}

export function deleteFolder(folderId: string, cancelled?: AbortSignal): Promise<void> {
  return writeFolders((folders) => folders.filter(({ id }) => id !== folderId), cancelled);
}

/** Touches one folder only: another device may just have put the room into others. */
export function setRoomInFolder(roomId: string, folderId: string, inside: boolean): Promise<void> {
  return changeFolder(folderId, (folder) => {
    // Without this a repeated run would add the room a second time.
    if (folder.rooms.includes(roomId) === inside) return folder;
    return { ...folder, rooms: inside ? [...folder.rooms, roomId] : folder.rooms.filter((id) => id !== roomId) };
  });
}

/**
 * An ID that the list no longer holds matches nothing, so a folder deleted on another device isn't
 * brought back.
 */
function changeFolder(
  folderId: string,
  change: (folder: ChatFolder) => ChatFolder,
  cancelled?: AbortSignal,
): Promise<void> {
  return writeFolders(
    (folders) => folders.map((folder) => (folder.id === folderId ? change(folder) : folder)),
    cancelled,
  );
}

function makeFolderId(): string {
  // Below 36 to the 4th, so at most four base-36 digits. Padding keeps the length even: 35 gives
  // "z", then "000z".
  const random = Math.floor(Math.random() * 36 ** 4).toString(36);
  return `f${Date.now().toString(36)}${random.padStart(4, "0")}`;
}

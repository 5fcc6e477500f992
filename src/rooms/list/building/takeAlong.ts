import type { Room } from "matrix-js-sdk";
import { writeFolders } from "../../folders/foldersSync.ts";
import { useFoldersStore } from "../../folders/foldersStore.ts";

/**
 * What the user keeps for a chat goes on with it when it is replaced. The server takes along what it knows: the pin, the
 * muting, and whose direct chat it is.
 */
export function takeAlong(room: Room, next: Room): void {
  if (!useFoldersStore.getState().folders.some(({ rooms }) => rooms.includes(room.roomId))) return;
  writeFolders((folders) =>
    folders.map((folder) => {
      if (!folder.rooms.includes(room.roomId)) return folder;
      const others = folder.rooms.filter((roomId) => roomId !== room.roomId && roomId !== next.roomId);
      return { ...folder, rooms: [...others, next.roomId] };
    }),
  ).catch((error: unknown) => console.warn("[Folders] Couldn't move a replaced chat:", error));
}

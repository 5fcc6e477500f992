/*
 * Holds the folders on screen and which one is selected; foldersSync fills the list through
 * replace, and the chips set the selection.
 */
import { create } from "zustand";
import type { ChatFolder } from "./chatFolders.ts";

interface FoldersState {
  folders: readonly ChatFolder[];
  /** The folder that the chat list shows; null for all chats. */
  selected: string | null;
  select(folderId: string | null): void;
  replace(folders: readonly ChatFolder[]): void;
}

export const useFoldersStore = create<FoldersState>()((set) => ({
  folders: [],
  selected: null,
  select: (selected) => set({ selected }),
  // The selection survives a new list by its ID; if that folder is gone, it falls back to all
  // chats.
  replace: (folders) =>
    set(({ selected }) => ({ folders, selected: folders.some(({ id }) => id === selected) ? selected : null })),
}));

export function useSelectedFolder(): ChatFolder | undefined {
  // A selection of null matches no ID, so all chats gives undefined.
  return useFoldersStore(({ folders, selected }) => folders.find(({ id }) => id === selected));
}

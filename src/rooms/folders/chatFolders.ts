import { cutText } from "../../app/values/cutText.ts";
import { isRecord } from "../../app/values/isRecord.ts";

/** All folders of the user, in their account. */
export const FOLDERS_EVENT_TYPE = "com.wyndlark.folders";
export const FOLDER_NAME_MAX = 40;

export interface ChatFolder {
  id: string;
  name: string;
  /** May hold rooms that the chat list no longer has. */
  rooms: string[];
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [FOLDERS_EVENT_TYPE]: { folders: ChatFolder[]; changes?: string[] };
  }
}

export const folderName = (text: string): string => cutText(text.trim(), FOLDER_NAME_MAX);

/** Any client of the user writes this record: what doesn't fit is left out. */
export function parseFolders(content: unknown): ChatFolder[] {
  if (!isRecord(content) || !Array.isArray(content.folders)) return [];
  const folders = new Map<string, ChatFolder>();
  for (const { id, name, rooms } of content.folders.filter(isRecord)) {
    if (typeof id !== "string" || !id || folders.has(id) || typeof name !== "string" || !name.trim()) continue;
    const roomIds = Array.isArray(rooms) ? rooms.filter((roomId) => typeof roomId === "string") : [];
    folders.set(id, { id, name: folderName(name), rooms: [...new Set(roomIds)] });
  }
  return [...folders.values()];
}

/** The IDs of the changes that led to the record, newest last. Nothing when it was written by a client that names none. */
export function parseFolderChanges(content: unknown): string[] | undefined {
  if (!isRecord(content) || !Array.isArray(content.changes)) return undefined;
  return content.changes.filter((id) => typeof id === "string");
}

const START = "/chats/folder/";

/** The in-app path of a folder's goals. */
export const folderPath = (folderId: string): string => START + encodeURIComponent(folderId);

/** A link may hold anything, also what doesn't decode. */
export function folderIdOfPath(path: string): string | undefined {
  if (!path.startsWith(START)) return undefined;
  try {
    return decodeURIComponent(path.slice(START.length));
  } catch {
    return undefined;
  }
}

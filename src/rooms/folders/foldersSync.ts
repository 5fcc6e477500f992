import { ClientEvent, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useLayoutEffect } from "react";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { getClient } from "../../app/client/clientState.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { type ChatFolder, FOLDERS_EVENT_TYPE, parseFolders } from "./chatFolders.ts";
import { useFoldersStore } from "./foldersStore.ts";

/** Must change nothing the second time: it is also shown over the account's list that already holds it. */
type FolderChange = (folders: ChatFolder[]) => ChatFolder[];

const FOLDER_ECHO_GUARD_MS = 15_000;

/** Shown already, and not back from the server yet. */
const changesUnderWay = new Set<FolderChange>();
let lastFolderWrite: { json: string; at: number } | undefined;

export function useFoldersSync(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useLayoutEffect(() => {
    const client = clientReady ? getClient() : undefined;
    const onAccountData = (event: MatrixEvent) => {
      if (event.getType() !== FOLDERS_EVENT_TYPE || isOlderThanOwnWrite(event)) return;
      lastFolderWrite = undefined;
      showFolders(client);
    };
    showFolders(client);
    client?.on(ClientEvent.AccountData, onAccountData);
    return () => {
      client?.off(ClientEvent.AccountData, onAccountData);
      // Who chooses a folder before the client is ready stays in it.
      if (clientReady) useFoldersStore.getState().replace([]);
    };
  }, [clientReady]);
}

/** Shows a change at once and makes it in the account's own list: the one on screen may lack what other devices did. */
export async function writeFolders(change: FolderChange): Promise<void> {
  const client = getClient();
  if (!client) throw new Error("Not signed in");
  changesUnderWay.add(change);
  showFolders(client);
  try {
    await waitForInitialSync(client);
    await changeAccountData(client, FOLDERS_EVENT_TYPE, (content) => {
      const folders = change(parseFolders(content));
      const json = JSON.stringify(folders);
      if (json === JSON.stringify(parseFolders(content))) return undefined;
      lastFolderWrite = { json, at: Date.now() };
      return { folders };
    });
    changesUnderWay.delete(change);
  } catch (error) {
    changesUnderWay.delete(change);
    lastFolderWrite = undefined;
    showFolders(client);
    throw error;
  }
}

/** From the device until the client has them: chips that came later would push the kept chats down. */
function showFolders(client: MatrixClient | undefined): void {
  const { userId } = useSessionStore.getState();
  const content = client?.getAccountData(FOLDERS_EVENT_TYPE)?.getContent();
  const stored = parseFolders(content ?? readKeptData("folders", userId));
  if (content) writeKeptData("folders", userId, { folders: stored });
  useFoldersStore.getState().replace([...changesUnderWay].reduce((folders, change) => change(folders), stored));
}

/** Taken to be so for whatever comes between a write and its echo. */
function isOlderThanOwnWrite(event: MatrixEvent): boolean {
  if (!lastFolderWrite || Date.now() - lastFolderWrite.at >= FOLDER_ECHO_GUARD_MS) return false;
  return JSON.stringify(parseFolders(event.getContent())) !== lastFolderWrite.json;
}

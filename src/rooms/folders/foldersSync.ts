import { ClientEvent, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useLayoutEffect } from "react";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { getClient } from "../../app/client/clientState.ts";
import { hasSynced, waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { type ChatFolder, FOLDERS_EVENT_TYPE, parseFolders } from "./chatFolders.ts";
import { useFoldersStore } from "./foldersStore.ts";

/** Must change nothing the second time: it is also shown over the account's list that already holds it. */
type FolderChange = (folders: ChatFolder[]) => ChatFolder[];

const FOLDER_ECHO_GUARD_MS = 15_000;

/** Those that the server has answered. Without a line they don't count as synced, and yet know more than the device's copy. */
const answered = new WeakSet<MatrixClient>();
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
    const onSync = () => {
      if (!client || !hasSynced(client)) return;
      client.off(ClientEvent.Sync, onSync);
      showFolders(client);
    };
    showFolders(client);
    client?.on(ClientEvent.AccountData, onAccountData).on(ClientEvent.Sync, onSync);
    return () => {
      client?.off(ClientEvent.AccountData, onAccountData).off(ClientEvent.Sync, onSync);
      // Who chooses a folder before the client is ready stays in it.
      if (clientReady) useFoldersStore.getState().replace([]);
    };
  }, [clientReady]);
}

/**
 * Shows a change at once and makes it in the account's own list: the one on screen may lack what other devices did. On a
 * broken line that takes half a minute; who cancels it meanwhile sees it gone at once, and taken back if it arrives.
 */
export async function writeFolders(change: FolderChange, cancelled?: AbortSignal): Promise<void> {
  const client = getClient();
  if (!client) throw new Error("Not signed in");
  const drop = () => {
    changesUnderWay.delete(change);
    lastFolderWrite = undefined;
    showFolders(client);
  };
  let before: ChatFolder[] = [];
  changesUnderWay.add(change);
  showFolders(client);
  cancelled?.addEventListener("abort", drop);
  try {
    await waitForInitialSync(client, { watched: true });
    await changeAccountData(client, FOLDERS_EVENT_TYPE, (content) => {
      cancelled?.throwIfAborted();
      before = parseFolders(content);
      const folders = change(before);
      const json = JSON.stringify(folders);
      if (json === JSON.stringify(before)) return undefined;
      lastFolderWrite = { json, at: Date.now() };
      return { folders };
    });
  } catch (error) {
    drop();
    throw error;
  } finally {
    cancelled?.removeEventListener("abort", drop);
  }
  changesUnderWay.delete(change);
  if (cancelled?.aborted) await writeFolders(takeBack(before, change(before)));
}

/**
 * From the device until the server has answered: chips that came later would push the kept chats down, and what the client
 * has kept itself may lack the latest folder.
 */
function showFolders(client: MatrixClient | undefined): void {
  const { userId } = useSessionStore.getState();
  const content = client?.getAccountData(FOLDERS_EVENT_TYPE)?.getContent();
  if (client && hasSynced(client)) answered.add(client);
  const kept = client && answered.has(client) ? undefined : readKeptData("folders", userId);
  const stored = parseFolders(kept ?? content);
  if (content && !kept) writeKeptData("folders", userId, { folders: stored });
  useFoldersStore.getState().replace([...changesUnderWay].reduce((folders, change) => change(folders), stored));
}

/** Leaves alone what the change didn't touch: other devices may have changed it since. */
function takeBack(before: readonly ChatFolder[], after: readonly ChatFolder[]): FolderChange {
  const changed = after.filter((folder) => !before.includes(folder)).map(({ id }) => id);
  const lost = before.filter((folder) => !after.includes(folder));
  return (folders) => {
    const others = folders.filter(({ id }) => !changed.includes(id) && !lost.some((folder) => folder.id === id));
    return [...others, ...lost];
  };
}

/** Taken to be so for whatever comes between a write and its echo. */
function isOlderThanOwnWrite(event: MatrixEvent): boolean {
  if (!lastFolderWrite || Date.now() - lastFolderWrite.at >= FOLDER_ECHO_GUARD_MS) return false;
  return JSON.stringify(parseFolders(event.getContent())) !== lastFolderWrite.json;
}

import { ClientEvent, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useLayoutEffect } from "react";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { getClient } from "../../app/client/clientState.ts";
import { hasSynced, waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { type ChatFolder, FOLDERS_EVENT_TYPE, parseFolderChanges, parseFolders } from "./chatFolders.ts";
import { useFoldersStore } from "./foldersStore.ts";

/** Must change nothing the second time: it is also shown over the account's list that already holds it. */
type FolderChange = (folders: ChatFolder[]) => ChatFolder[];

interface OwnChange {
  client: MatrixClient;
  change: FolderChange;
  saved: boolean;
}

/** How long another device can take from reading the record to writing it. */
const OVERWRITING_MS = 15_000;
const NAMED_CHANGES = 50;

/** Those that the server has answered. Without a line they don't count as synced, and yet know more than the device's copy. */
const answered = new WeakSet<MatrixClient>();
/** By the IDs that the record names them by: those under way, and for some seconds those that were saved. */
const ownChanges = new Map<string, OwnChange>();

export function useFoldersSync(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useLayoutEffect(() => {
    const client = clientReady ? getClient() : undefined;
    const onAccountData = (event: MatrixEvent) => {
      if (!client || event.getType() !== FOLDERS_EVENT_TYPE) return;
      showFolders(client);
      bringBackChanges(client);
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
  const id = Math.random().toString(36).slice(2);
  const own = { client, change, saved: false };
  const drop = () => {
    ownChanges.delete(id);
    showFolders(client);
  };
  let before: ChatFolder[] = [];
  ownChanges.set(id, own);
  showFolders(client);
  cancelled?.addEventListener("abort", drop);
  try {
    await waitForInitialSync(client, { watched: true });
    await saveChange(client, id, (folders) => {
      cancelled?.throwIfAborted();
      before = folders;
      return change(folders);
    });
  } catch (error) {
    drop();
    throw error;
  } finally {
    cancelled?.removeEventListener("abort", drop);
  }
  if (cancelled?.aborted) return await writeFolders(takeBack(before, change(before)));
  own.saved = true;
  setTimeout(() => ownChanges.delete(id), OVERWRITING_MS);
  bringBackChanges(client);
}

async function saveChange(client: MatrixClient, id: string, change: FolderChange): Promise<void> {
  await changeAccountData(client, FOLDERS_EVENT_TYPE, (content) => {
    // A record that names none was written after whatever this device has saved.
    const changes = parseFolderChanges(content) ?? savedChanges();
    if (changes.includes(id)) return undefined;
    return { folders: change(parseFolders(content)), changes: [...changes, id].slice(-NAMED_CHANGES) };
  });
}

function savedChanges(): string[] {
  return [...ownChanges].filter(([, { saved }]) => saved).map(([id]) => id);
}

/** Of two devices that save in the same moment, the later one writes over what the first has just changed. */
function bringBackChanges(client: MatrixClient): void {
  for (const [id, { change, saved }] of missingChanges(client)) {
    if (!saved) continue;
    saveChange(client, id, change).catch((error: unknown) => {
      console.warn("[Folders] Couldn't bring back a change that was written over:", error);
    });
  }
}

/** Those that the record at hand doesn't hold, as far as it tells. */
function missingChanges(client: MatrixClient | undefined): [string, OwnChange][] {
  const named = parseFolderChanges(client?.getAccountData(FOLDERS_EVENT_TYPE)?.getContent());
  return [...ownChanges].filter(([id, own]) => {
    return own.client === client && !(named ? named.includes(id) : own.saved);
  });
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
  const shown = missingChanges(client).reduce((folders, [, { change }]) => change(folders), stored);
  useFoldersStore.getState().replace(shown);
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

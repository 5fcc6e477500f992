import { type MatrixClient, type SyncStateData, SyncState } from "matrix-js-sdk";
import { useSessionStore } from "../../session/sessionStore.ts";
import { markWasmLoaded } from "../crypto/loadHistory.ts";
import { capDevices, pruneStaleDevices } from "./devices.ts";
import { markRoomsLoaded } from "../firstSync.ts";

type SyncListener = (state: SyncState, previous: SyncState | null, data?: SyncStateData) => void;

/**
 * Takes a client from its start to normal running. The first "PREPARED" may come from the rooms kept on this device:
 * that is enough for reading. What needs the server waits for the first one that the server has answered.
 */
export function onFirstPrepared(client: MatrixClient, deviceId: string, stopUpdatingTimer: () => void): SyncListener {
  let roomsHere = false;
  let serverAnswered = false;
  const lookUpBackup = untilDone(async () => {
    const { checkBackup } = await import("./backupCheck.ts");
    return await checkBackup(client);
  });

  return (state, _previous, data) => {
    if (state === SyncState.Prepared && !roomsHere) {
      roomsHere = true;
      const session = useSessionStore.getState();
      session.setClientReady(true);
      session.setCryptoReady(true);
      markRoomsLoaded(client);
      void markWasmLoaded();
    }
    if (data?.fromCache || (state !== SyncState.Prepared && state !== SyncState.Syncing)) return;
    if (!serverAnswered) {
      serverAnswered = true;
      stopUpdatingTimer();
      useSessionStore.getState().setSyncUpdating(false);
      void tidyDevices(client, deviceId);
    }
    void lookUpBackup();
  };
}

/** Runs a task at each call until it has answered true once, never twice at a time. */
function untilDone(task: () => Promise<boolean>): () => Promise<void> {
  let settled = false;
  return async () => {
    if (settled) return;
    settled = true;
    settled = await task().catch((error: unknown) => {
      console.error("[Backup] Failed to check backup status:", error);
      return false;
    });
  };
}

async function tidyDevices(client: MatrixClient, deviceId: string): Promise<void> {
  await setupOver();
  await pruneStaleDevices(client, deviceId);
  await capDevices(client, deviceId);
}

/** The set-up after a sign-in needs the remembered password first. */
function setupOver(): Promise<void> {
  return new Promise((resolve) => {
    if (!useSessionStore.getState().loginSetupActive) {
      resolve();
      return;
    }
    const stop = useSessionStore.subscribe(({ loginSetupActive }) => {
      if (loginSetupActive) return;
      stop();
      resolve();
    });
  });
}

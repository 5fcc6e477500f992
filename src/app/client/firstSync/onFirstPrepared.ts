import { type MatrixClient, type SyncStateData, SyncState } from "matrix-js-sdk";
import { sessionSteps, startSteps } from "../../session/sessionSteps.ts";
import { type SessionState, useSessionStore } from "../../session/sessionStore.ts";
import { markWasmLoaded } from "../crypto/loadHistory.ts";
import { capDevices, pruneStaleDevices } from "./devices.ts";

type SyncListener = (state: SyncState, previous: SyncState | null, data?: SyncStateData) => void;

/**
 * Takes a client from its start to normal running. The first "PREPARED" may come from the rooms kept on this device:
 * that is enough for reading. What needs the server waits for the first one that the server has answered.
 */
export function onFirstPrepared(client: MatrixClient, deviceId: string, stopUpdatingTimer: () => void): SyncListener {
  let roomsHere = false;
  let serverAnswered = false;
  const afterSync = sessionSteps().afterSyncUntilDone.map((step) => untilDone(() => step(client)));

  return (state, _previous, data) => {
    if (state === SyncState.Prepared && !roomsHere) {
      roomsHere = true;
      startSteps(sessionSteps().onceRoomsAreHere, client);
      showRooms();
      void markWasmLoaded();
    }
    if (data?.fromCache || (state !== SyncState.Prepared && state !== SyncState.Syncing)) return;
    if (!serverAnswered) {
      serverAnswered = true;
      stopUpdatingTimer();
      useSessionStore.getState().setSyncUpdating(false);
      void tidyDevices(client, deviceId);
    }
    for (const step of afterSync) void step();
  };
}

const setReady = (ready: boolean) => useSessionStore.setState({ clientReady: ready, cryptoReady: ready });

function showRooms(): void {
  if (useSessionStore.getState().cryptoReady) {
    // The views still follow the client that another tab had made stop. They have to let go of it first.
    setReady(false);
    setTimeout(setReady, 0, true);
  } else setReady(true);
}

/** Runs a task at each call until it has answered true once, never twice at a time. */
function untilDone(task: () => Promise<boolean>): () => Promise<void> {
  let settled = false;
  return async () => {
    if (settled) return;
    settled = true;
    settled = await task().catch((error: unknown) => {
      console.error("[Session] A step after the sync failed; it is tried again after the next:", error);
      return false;
    });
  };
}

async function tidyDevices(client: MatrixClient, deviceId: string): Promise<void> {
  await historyLoaded();
  await pruneStaleDevices(client, deviceId);
  await capDevices(client, deviceId);
}

const isHistoryLoaded = ({ loginSetupActive, backupStatus }: SessionState) =>
  !loginSetupActive && backupStatus.isTrusted;

/**
 * Never before the set-up of the encryption is over and this device reads the history: an old device in a drawer may be
 * the only one that has it, and one that is signed out deletes its keys.
 */
function historyLoaded(): Promise<void> {
  return new Promise((resolve) => {
    if (isHistoryLoaded(useSessionStore.getState())) {
      resolve();
      return;
    }
    const stop = useSessionStore.subscribe((state) => {
      if (!isHistoryLoaded(state)) return;
      stop();
      resolve();
    });
  });
}

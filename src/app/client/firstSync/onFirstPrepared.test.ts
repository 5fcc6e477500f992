/*
 * Plays a first sync against a bare client and checks that the clean-up of devices waits in the
 * session store until set-up is over and the backup is trusted.
 */
import { type MatrixClient, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { loadSessionSteps, type SessionSteps, setSessionSteps } from "../../session/sessionSteps.ts";
import { useSessionStore } from "../../session/sessionStore.ts";
import { pause } from "../../waiting/pause.ts";
import { onFirstPrepared } from "./onFirstPrepared.ts";

test("old devices stay while one of them may be the only one that reads the history", async () => {
  const getDevices = vi.fn(async () => ({ devices: [] }));
  const client = { getDevices, getCrypto: () => undefined } as unknown as MatrixClient;
  // The listener reads the steps as soon as it is made, so they must be loaded before.
  setSessionSteps(async () => ({ onceRoomsAreHere: [], afterSyncUntilDone: [] }) as unknown as SessionSteps);
  await loadSessionSteps();
  const session = useSessionStore.getState();
  session.setLoginSetupActive(true);
  onFirstPrepared(client, "OWN", () => {})(SyncState.Prepared, null);

  // One of the two conditions now holds, which isn't enough.
  session.setLoginSetupActive(false);
  session.setBackupStatus({ hasBackup: true, isTrusted: false, needsSetup: true, checked: true });
  // Gives a call that comes too early time to show.
  await pause(10);
  expect(getDevices).not.toHaveBeenCalled();
  session.setBackupStatus({ hasBackup: true, isTrusted: true, needsSetup: false, checked: true });
  await vi.waitFor(() => expect(getDevices).toHaveBeenCalled());
});

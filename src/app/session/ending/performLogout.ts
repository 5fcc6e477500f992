/*
 * Takes a session down in a fixed order: the log-out is queued and sent, the page's session and
 * stored credentials go, then the device's data, the client and its databases, and the page
 * reloads. The queue entry is written before the request, so a log-out cut short by the reload
 * stays owed. The server's answer travels as one promise from payLogout to endClient, which tries
 * again if it is false. A deadline timer runs alongside and forces the reload.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { getClient, setActiveClient } from "../../client/clientState.ts";
import { CRYPTO_CLEANUP_KEY } from "../../client/crypto/owedCleanup.ts";
import { clearCachedSecretStorageKey } from "../../client/keyRequestStore.ts";
import { deleteMatrixDatabases, teardownClient } from "../../client/wipeDatabases.ts";
import { setReportUser } from "../../errors/clientErrorReports.ts";
import { deviceStorage, tabStorage } from "../../storage/quietStorage.ts";
import { withTimeout } from "../../waiting/withTimeout.ts";
import { CREDENTIAL_KEYS, removeCredentials } from "../credentials.ts";
import { usePasswordCheckStore } from "../passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../sessionStore.ts";
import { forgetDurableDeviceId, LAST_DEVICE_KEY, LAST_USER_KEY } from "../signIn/durableDevice.ts";
import { clearDeviceData, removeCleanupMark } from "./clearDevice.ts";
import { holdLogIns, LOGOUT_DEADLINE_MS } from "./deviceGate.ts";
import { forgetPendingLogout, type PendingLogout, queueLogout, revokeToken } from "./pendingLogouts.ts";

const SERVER_LOGOUT_MS = 5000;
const WIPE_MS = 5000;

export interface LogoutOptions {
  /** False when the server has ended the session itself. */
  serverLogout: boolean;
  /** Leaves the user's sealed backup code for their return. */
  keepBackupCode?: boolean;
}

/** Ends the session: on the server, in this page and on this device. Always ends with a reload, in 20 seconds at most. */
export async function performLogout({ serverLogout, keepBackupCode = false }: LogoutOptions): Promise<void> {
  console.info("[Logout] Starting complete logout with crypto store cleanup...");
  const session = useSessionStore.getState();
  session.setEndingSession();
  holdLogIns();

  // The client's values win over the store's. The user ID can also come from the device's storage,
  // so it is read while the credentials are still there.
  const client = getClient();
  const userId = client?.getUserId() ?? session.userId ?? deviceStorage.read(CREDENTIAL_KEYS.userId);
  const token = client?.getAccessToken() ?? session.accessToken;
  const owed = serverLogout && token ? { base: client?.getHomeserverUrl() ?? session.homeserver, token } : undefined;
  if (owed) queueLogout(owed);
  // With nothing owed this is true from the start, which keeps endClient from sending a log-out
  // for a session that the server has already ended.
  const revoked = owed ? payLogout(owed) : Promise.resolve(true);

  session.clearSession();
  setReportUser();
  // clearDeviceData and teardownClient are awaited without a limit of their own; this timer is
  // what bounds them.
  const deadline = setTimeout(reloadUnfinished, LOGOUT_DEADLINE_MS);

  forgetTypedSecrets();
  removeCredentials();
  deviceStorage.remove(LAST_USER_KEY, LAST_DEVICE_KEY);
  forgetDurableDeviceId();
  const cleared = await clearDeviceData({ user: userId, keepBackupCode });
  if (client) await endClient(client, revoked);
  setActiveClient(undefined);
  const wiped = await wipeDatabases();
  // A false from either step leaves the mark in place.
  if (cleared && wiped) removeCleanupMark();

  console.info("[Logout] Complete cleanup finished");
  // Stopped first, so that reloadUnfinished can't mark a finished clearing as still owed.
  clearTimeout(deadline);
  window.location.replace("/");
}

function reloadUnfinished(): void {
  console.warn("[Logout] Clearing the device is taking long; finishing later");
  deviceStorage.write(CRYPTO_CLEANUP_KEY, "true");
  window.location.replace("/");
}

async function payLogout(owed: PendingLogout): Promise<boolean> {
  // Answers false instead of throwing when the request fails, so the entry stays queued; without a
  // client nobody waits for this result.
  const revoked = await revokeToken(owed);
  if (revoked) forgetPendingLogout(owed.token);
  return revoked;
}

function forgetTypedSecrets(): void {
  clearCachedSecretStorageKey();
  usePasswordCheckStore.getState().setPreProvidedPassword(null);
}

/** A second try through the client for a server that didn't take the first. It may not hold up the user: the log-out stays owed. */
async function endClient(client: MatrixClient, revoked: Promise<boolean>): Promise<void> {
  try {
    await teardownClient(client);
    if (await withTimeout(revoked, SERVER_LOGOUT_MS, "Server log-out")) return;
    const token = client.getAccessToken();
    await withTimeout(client.logout(), SERVER_LOGOUT_MS, "Server log-out");
    // Reached only when the client's log-out came through; a throw before this leaves the entry
    // queued.
    if (token) forgetPendingLogout(token);
  } catch (error) {
    console.error("[Logout] Error during teardown:", error);
  }
}

/**
 * Failure is answered with false, not thrown, so performLogout still gets to its reload.
 */
async function wipeDatabases(): Promise<boolean> {
  try {
    await withTimeout(deleteMatrixDatabases({ savedChats: true }), WIPE_MS, "Deleting the crypto store");
    console.info("[Logout] ✓ Crypto store deleted - fresh device will be created on next login");
    return true;
  } catch (error) {
    console.warn("[Logout] Crypto store still busy; cleared on the next start", error);
    if (!tabStorage.write(CRYPTO_CLEANUP_KEY, "true")) deviceStorage.write(CRYPTO_CLEANUP_KEY, "true");
    return false;
  }
}

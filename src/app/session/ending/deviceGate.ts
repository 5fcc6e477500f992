import { deviceStorage } from "../../storage/quietStorage.ts";
import { withTimeout } from "../../waiting/withTimeout.ts";
import { CREDENTIAL_KEYS } from "../credentials.ts";
import { useSessionStore } from "../sessionStore.ts";

/** The longest that the end of a session may take, and that a log-in waits for the clearing of an earlier one. */
export const LOGOUT_DEADLINE_MS = 20_000;

const ENDING_LOCK = "wyndlark-session-ending";

let deviceCleanupGate: Promise<void> = Promise.resolve();
let currentSessionUserId = readStoredUserId();

/** Whose credentials lie in this browser: another tab may have changed them. */
function readStoredUserId(): string | undefined {
  if (!deviceStorage.read(CREDENTIAL_KEYS.accessToken)) return undefined;
  return deviceStorage.read(CREDENTIAL_KEYS.userId) || undefined;
}

/** The user whose data must not be cleared: the one of the stored credentials, else of the last log-in of this page. */
export function signedInUserId(): string | undefined {
  if (!deviceStorage.read(CREDENTIAL_KEYS.accessToken)) return currentSessionUserId;
  // A token without a user still says that somebody is signed in.
  return readStoredUserId() ?? currentSessionUserId ?? "?";
}

export function setCurrentSessionUserId(userId: string | undefined): void {
  currentSessionUserId = userId;
}

/** Every log-in waits for this clearing, but not for ever. */
export function setDeviceCleanupGate(cleanup: Promise<void>): void {
  deviceCleanupGate = withTimeout(cleanup, LOGOUT_DEADLINE_MS, "Clearing the device").catch((error: unknown) =>
    console.error("[Logout] Finishing the device's clearing failed:", error),
  );
}

/** From here on log-ins wait, in every tab, until this page has reloaded: the clearing would take their data with it. */
export function holdLogIns(): void {
  // Web Locks need a secure page; without them only this page's own log-ins wait.
  void navigator.locks?.request(ENDING_LOCK, { mode: "shared" }, () => new Promise<never>(() => {}));
}

async function otherTabsEnding(): Promise<void> {
  const signal = AbortSignal.timeout(LOGOUT_DEADLINE_MS);
  await navigator.locks?.request(ENDING_LOCK, { signal }, () => undefined).catch(() => undefined);
}

/** Settles when a new session can begin on this device. */
export async function whenLogInMayStart(): Promise<void> {
  // The ending of this page's session ends with a reload, so nothing of this page may follow it.
  if (useSessionStore.getState().endingSession) await new Promise<never>(() => {});
  await otherTabsEnding();
  await deviceCleanupGate;
}

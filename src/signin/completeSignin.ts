import { DEFAULT_BACKUP_STATUS } from "../app/session/backupStatus.ts";
import { CREDENTIAL_KEYS, type Credentials, writeCredentials } from "../app/session/credentials.ts";
import { queueLogout, retryPendingLogouts } from "../app/session/ending/pendingLogouts.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { forgetLink } from "../app/session/signIn/awaitedLink.ts";
import { readDurableDeviceId } from "../app/session/signIn/durableDevice.ts";
import { deviceStorage } from "../app/storage/quietStorage.ts";
import { cancelSignupEmailStep } from "./signup/signupState.ts";

interface SigninAttempt {
  /** What this device was signed in with when the attempt began. */
  keptToken: string | null;
  /** Whether the user still waits for it. */
  isWanted: () => boolean;
}

interface SigninSteps {
  /** Once the credentials are kept, before the session shows. */
  beforeSession?: () => void;
  /** Replaces the current page by this path. Signing up needs none: the signed-in routes lead on. */
  navigate?: (path: string, options: { replace: true }) => void;
}

export function beginSignin(isWanted: () => boolean): SigninAttempt {
  return { keptToken: deviceStorage.read(CREDENTIAL_KEYS.accessToken), isWanted };
}

/**
 * What follows every successful log-in: the session is kept, which starts the client, and the encryption set-up opens.
 * Not so when the user has given up the attempt, or somebody signed in meanwhile, here or in another tab: one that
 * finishes late, such as a forgotten sign-up, would otherwise wipe that session's keys.
 */
export function completeSignin(attempt: SigninAttempt, credentials: Credentials, steps: SigninSteps = {}): void {
  if (!attempt.isWanted() || useSessionStore.getState().isLoggedIn || signedInElsewhere(attempt)) {
    logOutUnused(credentials);
    return;
  }
  cancelSignupEmailStep();
  forgetLink("newPassword");
  writeCredentials(credentials);
  steps.beforeSession?.();

  const { homeserver, userId, accessToken, deviceId } = credentials;
  const session = useSessionStore.getState();
  // Before the session: that one swaps the routes at once, and they ask for this flag.
  session.setLoginSetupActive(true);
  session.setBackupStatus(DEFAULT_BACKUP_STATUS);
  // Of the session before, which this one must not end with.
  session.setSignedOutNotice(null);
  session.setSession({ userId, accessToken, deviceId, homeserver });
  steps.navigate?.("/login/setup", { replace: true });
}

/** The account would list its device for ever. */
function logOutUnused({ homeserver, accessToken, deviceId }: Credentials): void {
  // Not a new device, but the one whose keys lie in this browser: the next session needs it.
  if (deviceId === readDurableDeviceId()) return;
  queueLogout({ base: homeserver, token: accessToken });
  retryPendingLogouts();
}

/** A token that was there before is a leftover of an unfinished sign-out; it may also be cleared in the meantime. */
function signedInElsewhere({ keptToken }: SigninAttempt): boolean {
  const token = deviceStorage.read(CREDENTIAL_KEYS.accessToken);
  return token !== null && token !== keptToken;
}

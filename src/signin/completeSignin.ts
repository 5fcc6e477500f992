import { DEFAULT_BACKUP_STATUS } from "../app/session/backupStatus.ts";
import { CREDENTIAL_KEYS, type Credentials, writeCredentials } from "../app/session/credentials.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { deviceStorage } from "../app/storage/quietStorage.ts";
import { cancelSignupEmailStep } from "./signup/signupState.ts";

/** What this device was signed in with when an attempt to sign in began. */
type SigninAttempt = { keptToken: string | null };

interface SigninSteps {
  /** Once the credentials are kept, before the session shows. */
  beforeSession?: () => void;
  /** Replaces the current page by this path. Signing up needs none: the signed-in routes lead on. */
  navigate?: (path: string, options: { replace: true }) => void;
}

export function beginSignin(): SigninAttempt {
  return { keptToken: deviceStorage.read(CREDENTIAL_KEYS.accessToken) };
}

/**
 * What follows every successful log-in: the session is kept, which starts the client, and the encryption set-up opens.
 * Does nothing, and says so, when somebody signed in meanwhile, here or in another tab: an attempt that finishes
 * late, such as a forgotten sign-up, would otherwise wipe that session's keys.
 */
export function completeSignin(attempt: SigninAttempt, credentials: Credentials, steps: SigninSteps = {}): boolean {
  if (useSessionStore.getState().isLoggedIn || signedInElsewhere(attempt)) return false;
  cancelSignupEmailStep();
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
  return true;
}

/** A token that was there before is a leftover of an unfinished sign-out; it may also be cleared in the meantime. */
function signedInElsewhere({ keptToken }: SigninAttempt): boolean {
  const token = deviceStorage.read(CREDENTIAL_KEYS.accessToken);
  return token !== null && token !== keptToken;
}

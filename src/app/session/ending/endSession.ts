import type { AuthDict, MatrixClient } from "matrix-js-sdk";
import { translate } from "../../../text/translate.ts";
import { getClient, getStartUnderWay } from "../../client/clientState.ts";
import { isRecord } from "../../values/isRecord.ts";
import { withTimeout } from "../../waiting/withTimeout.ts";
import { sessionSteps } from "../sessionSteps.ts";
import { useSessionStore } from "../sessionStore.ts";
import { holdLogIns, LOGOUT_DEADLINE_MS } from "./deviceGate.ts";
import { type LogoutOptions, performLogout } from "./performLogout.ts";

/** The sign-in screen tells the two apart by comparing. */
export const signedOutNotice = (): string => translate("shared.account.signedOut");
export const accountDeletedNotice = (): string => translate("shared.account.deleted");

const LAST_UPLOADS_MS = 5000;

/** One ending at a time, whoever asked for it. */
let signOutInProgress = false;
/** While the account is being deleted a dead token tells nothing yet: only that request's answer says why it died. */
let deletion: { lostMeanwhile?: () => void } | undefined;

/** The user's own sign-out. `keepBackupCode`: they weren't told that the backup code goes with it. */
export async function signOut({ keepBackupCode }: Pick<LogoutOptions, "keepBackupCode"> = {}): Promise<void> {
  if (signOutInProgress) return;
  signOutInProgress = true;
  try {
    const client = getClient();
    if (client) await finishUploads(client);
    await performLogout({ serverLogout: true, keepBackupCode });
  } finally {
    signOutInProgress = false;
  }
}

/** What other devices need from this one before it is gone. */
async function finishUploads(client: MatrixClient): Promise<void> {
  const uploads = Promise.allSettled(sessionSteps().lastUploads.map(async (upload) => upload(client, LAST_UPLOADS_MS)));
  await withTimeout(uploads, LAST_UPLOADS_MS, "Uploading the last keys").catch(() => undefined);
}

/** For a session that the server has ended, or that can't go on because its keys on this device are unreadable. */
export function handleSessionRevoked(client: MatrixClient | undefined, error?: unknown): void {
  if (deletion) deletion.lostMeanwhile ??= () => endLostSession(client, error, false);
  else endLostSession(client, error, false);
}

function endLostSession(client: MatrixClient | undefined, error: unknown, accountDeleted: boolean): void {
  if (client !== getClient() || signOutInProgress) return;
  signOutInProgress = true;
  const { errcode, data } = isRecord(error) ? error : {};
  const tokenIsDead = !error || errcode === "M_UNKNOWN_TOKEN";
  if (tokenIsDead) {
    const soft = isRecord(data) && data.soft_logout === true ? ", soft logout" : "";
    console.warn(`[Session] The server rejected the access token (${errcode ?? "401"}${soft})`);
  } else console.warn("[Session] The session can't go on:", error);

  const session = useSessionStore.getState();
  // The sign-in screen shows at once: from here on it has to know that nobody can sign in yet.
  session.setEndingSession();
  holdLogIns();
  session.setSignedOutNotice(accountDeleted ? accountDeletedNotice() : signedOutNotice());
  session.clearSession();
  void cleanUpLostSession({ serverLogout: !tokenIsDead, keepBackupCode: !accountDeleted });
}

async function cleanUpLostSession(options: LogoutOptions): Promise<void> {
  try {
    const start = getStartUnderWay();
    if (start) await withTimeout(start, LOGOUT_DEADLINE_MS, "The client's start").catch(() => undefined);
    await performLogout(options);
  } catch (error) {
    console.error("[Session] Revoked-session cleanup failed:", error);
  } finally {
    signOutInProgress = false;
  }
}

/** For a saved session that the server no longer knows. */
export function endRevokedSession(): void {
  handleSessionRevoked(getClient());
}

/** Deletes the account with everything the server has of it. Fails with the server's demand for authentication. */
export async function deleteAccount(auth?: AuthDict): Promise<void> {
  const client = getClient();
  if (!client) throw new Error("Not signed in");
  deletion = {};
  try {
    await client.deactivateAccount(auth, true);
    endLostSession(client, undefined, true);
  } finally {
    const lost = deletion?.lostMeanwhile;
    deletion = undefined;
    lost?.();
  }
}

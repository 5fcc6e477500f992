import { deviceStorage, tabStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";

export type SsoProvider = "google" | "apple";

const SSO_ACCOUNTS_KEY = "wyndlark.ssoAccounts";
/** Written by earlier versions, which knew only one provider. */
const GOOGLE_ACCOUNTS_KEY = "wyndlark.googleAccounts";
const SSO_STARTED_KEY = "wyndlark.ssoStarted";
const SSO_AWAITED_KEY = "wyndlark.ssoAwaited";
const PENDING_DELETE_KEY = "wyndlark.pendingDeleteAccount";

/** Long enough for somebody who first makes an account with the provider. */
const SSO_MAX_AGE_MS = 30 * 60 * 1000;
const PENDING_DELETE_MAX_AGE_MS = 60 * 60 * 1000;

const isProvider = (value: unknown): value is SsoProvider => value === "google" || value === "apple";

/** The accounts that signed up through a provider: they confirm what a password confirms for others on its page. */
function readSsoAccounts(): Record<string, SsoProvider> {
  const accounts: Record<string, SsoProvider> = {};
  const older = deviceStorage.readJSON(GOOGLE_ACCOUNTS_KEY);
  if (Array.isArray(older)) for (const userId of older) if (typeof userId === "string") accounts[userId] = "google";
  const newer = deviceStorage.readJSON(SSO_ACCOUNTS_KEY);
  if (isRecord(newer)) {
    for (const [userId, provider] of Object.entries(newer)) if (isProvider(provider)) accounts[userId] = provider;
  }
  return accounts;
}

export function rememberSsoAccount(userId: string, provider: SsoProvider): void {
  deviceStorage.writeJSON(SSO_ACCOUNTS_KEY, { ...readSsoAccounts(), [userId]: provider });
}

export function ssoProviderOf(userId: string): SsoProvider | undefined {
  return readSsoAccounts()[userId];
}

/** Called just before the tab leaves for the provider's page. */
export function markSsoStarted(provider: SsoProvider): void {
  tabStorage.write(SSO_STARTED_KEY, provider);
  // The phone may end the app meanwhile, and the tab's storage with it.
  markNow(SSO_AWAITED_KEY);
}

/**
 * Whether somebody here has left for a provider and not come back yet. Asking takes it. Otherwise the token in the page's
 * address comes from a link that somebody else made, and would sign this device in to the sender's account.
 */
export const takeAwaitedSso = (): boolean => takeMark(SSO_AWAITED_KEY, SSO_MAX_AGE_MS);

export function startedSsoProvider(): SsoProvider {
  return tabStorage.read(SSO_STARTED_KEY) === "apple" ? "apple" : "google";
}

/** A signed-out visitor asked for the deletion of their account: they sign in first. */
export const markPendingDeleteAccount = (): void => markNow(PENDING_DELETE_KEY);

/** Whether such a wish waits. Asking takes it. */
export const takePendingDeleteAccount = (): boolean => takeMark(PENDING_DELETE_KEY, PENDING_DELETE_MAX_AGE_MS);

function markNow(key: string): void {
  deviceStorage.write(key, String(Date.now()));
}

function takeMark(key: string, maxAge: number): boolean {
  const markedAt = Number(deviceStorage.read(key));
  deviceStorage.remove(key);
  return markedAt > 0 && Date.now() - markedAt < maxAge;
}

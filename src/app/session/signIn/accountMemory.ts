import { deviceStorage, tabStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";

export type SsoProvider = "google" | "apple";

const SSO_ACCOUNTS_KEY = "wyndlark.ssoAccounts";
/** Written by earlier versions, which knew only one provider. */
const GOOGLE_ACCOUNTS_KEY = "wyndlark.googleAccounts";
const SSO_STARTED_KEY = "wyndlark.ssoStarted";
const PENDING_DELETE_KEY = "wyndlark.pendingDeleteAccount";

export const PENDING_DELETE_MAX_AGE_MS = 60 * 60 * 1000;

const isProvider = (value: unknown): value is SsoProvider => value === "google" || value === "apple";

/** The accounts that signed up through a provider: they confirm what a password confirms for others on its page. */
export function readSsoAccounts(): Record<string, SsoProvider> {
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
}

export function startedSsoProvider(): SsoProvider {
  return tabStorage.read(SSO_STARTED_KEY) === "apple" ? "apple" : "google";
}

/** A signed-out visitor asked for the deletion of their account: they sign in first. */
export function markPendingDeleteAccount(): void {
  deviceStorage.write(PENDING_DELETE_KEY, String(Date.now()));
}

/** Whether such a wish waits. Asking takes it. */
export function takePendingDeleteAccount(): boolean {
  const askedAt = Number(deviceStorage.read(PENDING_DELETE_KEY));
  deviceStorage.remove(PENDING_DELETE_KEY);
  return askedAt > 0 && Date.now() - askedAt < PENDING_DELETE_MAX_AGE_MS;
}

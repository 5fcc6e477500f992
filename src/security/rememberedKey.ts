import { IS_NATIVE_APP } from "../app/platform.ts";
import { appStorage } from "../app/storage/appStorage.ts";
import { deviceStorage } from "../app/storage/quietStorage.ts";
import { type LockedText, lockWithPassword, readLockedText, unlockWithPassword } from "./lockWithPassword.ts";

/*
 * The account's recovery key, kept on this device at the user's wish. It is locked with the backup password, so that
 * here the password alone opens the chat history.
 */

type SskStorageMethod = "native" | "browser" | "none";

interface SskStorageInfo {
  method: SskStorageMethod;
  hasSSK: boolean;
}

const storedMethod = IS_NATIVE_APP ? "native" : "browser";

function sskStorageKeys(userId: string, homeserver?: string) {
  const scope = homeserver ? `${userId}@${homeserver}` : userId;
  return { ssk: `tamsel-ssk:${scope}`, method: `tamsel-ssk-method:${scope}`, salt: `tamsel-ssk-salt:${scope}` };
}

function readMethod(value: string | null): SskStorageMethod {
  return value === "native" || value === "browser" ? value : "none";
}

export async function storeSskInBrowser(
  userId: string,
  recoveryKey: string,
  password: string,
  homeserver: string,
): Promise<void> {
  const keys = sskStorageKeys(userId, homeserver);
  try {
    await appStorage.set(keys.ssk, JSON.stringify(await lockWithPassword(recoveryKey, password)));
    await appStorage.set(keys.method, storedMethod);
  } catch (error) {
    console.error("[SSK Storage] Could not store the recovery key:", error);
    throw new Error("Failed to store recovery key securely", { cause: error });
  }
}

/** False when the key can't be remembered here, which stops nobody. */
export async function storeSskInBrowserBestEffort(
  userId: string,
  recoveryKey: string,
  password: string,
  homeserver: string,
): Promise<boolean> {
  try {
    await storeSskInBrowser(userId, recoveryKey, password, homeserver);
    return true;
  } catch {
    console.warn(
      "[SSK Storage] Could not remember recovery on this device; continuing without local recovery storage.",
    );
    return false;
  }
}

/** A key found only in the page's storage moves into the phone's own. */
async function readSsk(keys: ReturnType<typeof sskStorageKeys>): Promise<string | null> {
  const text = await appStorage.get(keys.ssk);
  if (text || !IS_NATIVE_APP) return text;
  const copy = deviceStorage.read(keys.ssk);
  if (!copy) return null;
  await appStorage.set(keys.ssk, copy);
  await appStorage.set(keys.method, "native");
  return copy;
}

/** Nothing when no key is remembered; fails with a wrong password. */
export async function retrieveSskFromBrowser(
  userId: string,
  password: string,
  homeserver: string,
): Promise<string | null> {
  let locked: LockedText;
  try {
    const text = await readSsk(sskStorageKeys(userId, homeserver));
    if (!text) return null;
    locked = readLockedText(text);
  } catch (error) {
    console.error("[SSK Storage] Could not read the recovery key:", error);
    throw new Error("Failed to retrieve recovery key", { cause: error });
  }
  try {
    return await unlockWithPassword(locked, password);
  } catch (error) {
    // The browser's error for a wrong password has no text of its own.
    console.error("[SSK Storage] Could not decrypt the recovery key:", error);
    throw new Error("Incorrect passphrase. Please try again.", { cause: error });
  }
}

export async function getSskStorageInfoAsync(userId: string, homeserver?: string): Promise<SskStorageInfo> {
  const keys = sskStorageKeys(userId, homeserver);
  const method = readMethod(await appStorage.get(keys.method));
  return { method, hasSSK: method !== "none" && Boolean(await appStorage.get(keys.ssk)) };
}

/** For decisions that can't wait. It sees the page's own storage only, so never a key in the phone's. */
export function getSskStorageInfo(userId: string, homeserver?: string): SskStorageInfo {
  const keys = sskStorageKeys(userId, homeserver);
  const method = readMethod(deviceStorage.read(keys.method));
  return { method, hasSSK: method === "browser" && Boolean(deviceStorage.read(keys.ssk)) };
}

async function removeEverywhere(key: string): Promise<void> {
  await appStorage.remove(key);
  deviceStorage.remove(key);
}

export async function removeSskFromBrowser(userId: string, homeserver: string): Promise<void> {
  for (const key of Object.values(sskStorageKeys(userId, homeserver))) await removeEverywhere(key);
  console.info("[SSK Storage] Removed the remembered recovery key");
}

/** Earlier versions kept the key without the homeserver in its name. */
export async function cleanupUnscopedSskKeys(userId: string): Promise<void> {
  const found: string[] = [];
  for (const key of Object.values(sskStorageKeys(userId))) {
    if ((await appStorage.get(key)) !== null || deviceStorage.read(key) !== null) found.push(key);
  }
  for (const key of found) await removeEverywhere(key);
  if (found.length > 0) console.info("[SSK Storage] Removed recovery keys of an earlier version");
}

import { registerPlugin } from "@capacitor/core";
import { decodeBase64, encodeBase64 } from "matrix-js-sdk/lib/base64.js";
import { IS_IOS } from "../app/platform.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { deleteStoredSealKey, putSealKeyIfAbsent, readStoredSealKey } from "./sealKeyDatabase.ts";

/*
 * Texts that stay on the device but must not lie there in the clear. Each account has a key of its own, which the
 * page can use and never read.
 */

interface SealKeyPlugin {
  get(options: { account: string; make: boolean }): Promise<{ key?: string }>;
  delete(options: { account: string }): Promise<void>;
}

const SealKey = registerPlugin<SealKeyPlugin>("SealKey");

const NONCE_BYTES = 12;

/** One look-up at a time for each account, shared by all who ask. */
const sealKeyPromises = new Map<string, Promise<CryptoKey | null>>();
/** Raised by each deletion: a look-up that began before it may neither keep nor use a key. */
const sealGenerations = new Map<string, number>();
let sealingOff = false;

const generationOf = (account: string) => sealGenerations.get(account) ?? 0;

async function nativeSealKey(account: string, make: boolean): Promise<CryptoKey | null> {
  const { key } = await SealKey.get({ account, make });
  if (!key) return null;
  return crypto.subtle.importKey("raw", decodeBase64(key), "AES-GCM", false, ["encrypt", "decrypt"]);
}

async function browserSealKey(account: string, make: boolean, isCurrent: () => boolean): Promise<CryptoKey | null> {
  const stored = await readStoredSealKey(account);
  if (stored || !make) return stored;
  const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  if (!isCurrent()) return null;
  return putSealKeyIfAbsent(account, key, () => {
    sealingOff = true;
  });
}

function getSealKey(account: string, make: boolean): Promise<CryptoKey | null> {
  const running = sealKeyPromises.get(account);
  if (running) return running;

  const generation = generationOf(account);
  const isCurrent = () => generationOf(account) === generation;
  const lookup = (IS_IOS ? nativeSealKey(account, make) : browserSealKey(account, make, isCurrent))
    .then((key) => (isCurrent() ? key : null))
    .catch(() => null);
  sealKeyPromises.set(account, lookup);
  void lookup.then((key) => {
    if (!key && sealKeyPromises.get(account) === lookup) sealKeyPromises.delete(account);
  });
  return lookup;
}

/** Only for the signed-in user. Nothing when the text can't be kept safely here. */
export async function sealText(userId: string, text: string): Promise<string | null> {
  if (sealingOff || userId !== useSessionStore.getState().userId) return null;
  try {
    const key = await getSealKey(userId, true);
    if (!key) return null;
    const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
    const ciphertext = await crypto.subtle.encrypt({ name: "AES-GCM", iv: nonce }, key, new TextEncoder().encode(text));
    const sealed = new Uint8Array(NONCE_BYTES + ciphertext.byteLength);
    sealed.set(nonce);
    sealed.set(new Uint8Array(ciphertext), NONCE_BYTES);
    return encodeBase64(sealed);
  } catch {
    return null;
  }
}

export async function unsealText(userId: string, sealed: string): Promise<string | null> {
  try {
    const key = await getSealKey(userId, false);
    if (!key) return null;
    const bytes = decodeBase64(sealed);
    const nonce = bytes.slice(0, NONCE_BYTES);
    const text = await crypto.subtle.decrypt({ name: "AES-GCM", iv: nonce }, key, bytes.slice(NONCE_BYTES));
    return new TextDecoder().decode(text);
  } catch {
    return null;
  }
}

/** After this, nothing that was sealed for the account can be opened again. True when the key is really gone. */
export async function deleteSealKey(userId: string): Promise<boolean> {
  sealGenerations.set(userId, generationOf(userId) + 1);
  const running = sealKeyPromises.get(userId);
  sealKeyPromises.delete(userId);
  await running;
  try {
    await (IS_IOS ? SealKey.delete({ account: userId }) : deleteStoredSealKey(userId));
    return true;
  } catch {
    return false;
  }
}

/*
 * Turns a text and a password into base64 parts that can be stored, and back again. Both
 * directions stretch the password into an AES-GCM key with PBKDF2, using the browser's
 * SubtleCrypto where it exists and the software code, loaded on demand, where it doesn't. The two
 * key functions must agree on hash, iteration count and key length, or a text locked on one path
 * won't open on the other. Salt and iv travel with the ciphertext.
 */
import { decodeBase64, encodeBase64 } from "matrix-js-sdk/lib/base64.js";
import { isRecord } from "../app/values/isRecord.ts";

/** A text locked with a password. All parts are base64. */
export interface LockedText {
  ciphertext: string;
  iv: string;
  salt: string;
}

/**
 * The locked text doesn't record this count, so texts locked under another value stop opening once
 * it changes.
 */
const ITERATIONS = 100_000;
const SALT_BYTES = 16;
const NONCE_BYTES = 12;

/** Locks a text with a password; pages with and without the browser's own crypto read what the others wrote. */
export async function lockWithPassword(text: string, password: string): Promise<LockedText> {
  // Both are drawn anew for each call: GCM must not use a nonce twice with one key, and a new salt
  // gives the same password another key.
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES));
  const iv = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const plain = new TextEncoder().encode(text);
  const ciphertext = hasSubtleCrypto()
    ? new Uint8Array(await crypto.subtle.encrypt({ name: "AES-GCM", iv }, await platformKey(password, salt), plain))
    : (await softwareCrypto()).encryptAesGcm(await softwareKey(password, salt), iv, plain);
  return { ciphertext: encodeBase64(ciphertext), iv: encodeBase64(iv), salt: encodeBase64(salt) };
}

/** Fails with a wrong password. */
export async function unlockWithPassword(locked: LockedText, password: string): Promise<string> {
  const ciphertext = decodeBase64(locked.ciphertext);
  const iv = decodeBase64(locked.iv);
  const salt = decodeBase64(locked.salt);
  // GCM checks its tag while decrypting, so a wrong password or a changed byte rejects here
  // instead of giving garbled text.
  const plain = hasSubtleCrypto()
    ? await crypto.subtle.decrypt({ name: "AES-GCM", iv }, await platformKey(password, salt), ciphertext)
    : (await softwareCrypto()).decryptAesGcm(await softwareKey(password, salt), iv, ciphertext);
  return new TextDecoder().decode(plain);
}

/**
 * Malformed JSON throws as well, from JSON.parse. The base64 is decoded only in
 * unlockWithPassword.
 */
export function readLockedText(json: string): LockedText {
  const value: unknown = JSON.parse(json);
  if (!isRecord(value)) throw new Error("Not a locked text");
  return { ciphertext: String(value.ciphertext), iv: String(value.iv), salt: String(value.salt) };
}

const softwareCrypto = () => import("./plainHttp/softwareCrypto.ts");
/**
 * Browsers leave out crypto.subtle on pages served over plain HTTP, while getRandomValues still
 * works there.
 */
const hasSubtleCrypto = () => Boolean(globalThis.crypto?.subtle);

async function platformKey(password: string, salt: BufferSource): Promise<CryptoKey> {
  const typed = new TextEncoder().encode(password);
  const material = await crypto.subtle.importKey("raw", typed, "PBKDF2", false, ["deriveKey"]);
  const derivation = { name: "PBKDF2", hash: "SHA-256", salt, iterations: ITERATIONS };
  return crypto.subtle.deriveKey(derivation, material, { name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
}

async function softwareKey(password: string, salt: Uint8Array): Promise<Uint8Array> {
  const { pbkdf2 } = await softwareCrypto();
  // 32 bytes are the 256 bits that platformKey asks for.
  return pbkdf2("SHA-256", new TextEncoder().encode(password), salt, ITERATIONS, 32);
}

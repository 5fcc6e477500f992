/*
 * Thin wrappers over the noble libraries that take and return plain byte arrays. PBKDF2 gives a
 * promise, while the other functions have their result ready when they return.
 */
import { ctr, gcm } from "@noble/ciphers/aes.js";
import { hkdf } from "@noble/hashes/hkdf.js";
import { hmac } from "@noble/hashes/hmac.js";
import { pbkdf2Async } from "@noble/hashes/pbkdf2.js";
import { sha256, sha512 } from "@noble/hashes/sha2.js";

/*
 * What the browser's own SubtleCrypto computes, for pages that don't get one. Loaded only when such a page needs it.
 */

const HASHES = { "SHA-256": sha256, "SHA-512": sha512 };

export type HashName = keyof typeof HASHES;

export function pbkdf2(
  hash: HashName,
  password: Uint8Array,
  salt: Uint8Array,
  iterations: number,
  length: number,
): Promise<Uint8Array> {
  // The hash is looked up by its WebCrypto name, and the length counts bytes, where SubtleCrypto's
  // deriveBits counts bits: 32 here is 256 there.
  return pbkdf2Async(HASHES[hash], password, salt, { c: iterations, dkLen: length });
}

export function hkdfSha256(key: Uint8Array, salt: Uint8Array, info: Uint8Array, length: number): Uint8Array {
  return hkdf(sha256, key, salt, info, length);
}

export const hmacSha256 = (key: Uint8Array, data: Uint8Array): Uint8Array => hmac(sha256, key, data);

export const digestSha256 = (data: Uint8Array): Uint8Array => sha256(data);

/** Encrypts and decrypts. */
export const aesCtr = (key: Uint8Array, counter: Uint8Array, data: Uint8Array): Uint8Array =>
  ctr(key, counter).encrypt(data);

/**
 * The 16-byte authentication tag ends the result, as with SubtleCrypto, so 20 bytes of data become
 * 36.
 */
export const encryptAesGcm = (key: Uint8Array, nonce: Uint8Array, data: Uint8Array): Uint8Array =>
  gcm(key, nonce).encrypt(data);

/**
 * Takes the tag from the end of the data and throws when it doesn't fit, so a wrong key never
 * yields garbled bytes.
 */
export const decryptAesGcm = (key: Uint8Array, nonce: Uint8Array, data: Uint8Array): Uint8Array =>
  gcm(key, nonce).decrypt(data);

/*
 * Holds the fallback against the runtime's own SubtleCrypto: both get the same key bytes and
 * input, and their results must match as hex. The last test covers the refusals, where the message
 * shows which check stopped the call. Keys aren't interchangeable, so each side imports its own.
 */
import { expect, test } from "vitest";
import { createFallbackSubtleCrypto } from "./fallbackSubtleCrypto.ts";

const fallback = createFallbackSubtleCrypto();
const native = globalThis.crypto.subtle;
/**
 * Gives repeatable bytes that also depend on the length: bytes(3) is 3, 40, 77.
 */
const bytes = (length: number) => Uint8Array.from({ length }, (_, index) => (index * 37 + length) % 256);
const hex = (buffer: ArrayBuffer) => Array.from(new Uint8Array(buffer), (byte) => byte.toString(16)).join(" ");

// The rows pass the hash both as a string and as an object. Lengths are in bits: 512 asks HKDF for
// 64 bytes, two SHA-256 blocks, while 256 takes only half of a SHA-512 block.
test.each([
  [{ name: "PBKDF2", hash: "SHA-512", salt: bytes(32), iterations: 1500 }, 256],
  [{ name: "PBKDF2", hash: { name: "SHA-256" }, salt: bytes(16), iterations: 1500 }, 256],
  [{ name: "HKDF", hash: "SHA-256", salt: new Uint8Array(8), info: bytes(22) }, 512],
])("derives the same bits as the browser: $name $hash", async (algorithm, length) => {
  const raw = bytes(32);
  const nativeKey = await native.importKey("raw", raw, algorithm.name, false, ["deriveBits"]);
  const fallbackKey = await fallback.importKey("raw", raw, { name: algorithm.name }, false, ["deriveBits"]);
  expect(hex(await fallback.deriveBits(algorithm, fallbackKey, length))).toBe(
    hex(await native.deriveBits(algorithm, nativeKey, length)),
  );
});

test("encrypts, decrypts and signs like the browser", async () => {
  const raw = bytes(32);
  const text = bytes(100);
  // The low 64 bits of the 16-byte block count up. The 100 bytes of text fill six AES blocks and 4
  // bytes of a seventh, so a partial last block is covered too.
  const ctr = { name: "AES-CTR", length: 64, counter: bytes(16) };
  const nativeAes = await native.importKey("raw", raw, "AES-CTR", false, ["encrypt"]);
  // The lower-case name checks that the fallback, like the browser, ignores case in algorithm
  // names.
  const fallbackAes = await fallback.importKey("raw", raw, { name: "aes-ctr" }, false, ["encrypt", "decrypt"]);
  const secret = await native.encrypt(ctr, nativeAes, text);
  expect(hex(await fallback.encrypt(ctr, fallbackAes, text))).toBe(hex(secret));
  expect(hex(await fallback.decrypt(ctr, fallbackAes, secret))).toBe(hex(text.buffer));

  const nativeHmac = await native.importKey("raw", raw, { name: "HMAC", hash: "SHA-256" }, false, ["sign"]);
  // Names no hash, which the fallback takes as SHA-256; the browser insists on having it named.
  const fallbackHmac = await fallback.importKey("raw", raw, "HMAC", false, ["sign", "verify"]);
  const signature = await native.sign("HMAC", nativeHmac, text);
  expect(hex(await fallback.sign("HMAC", fallbackHmac, text))).toBe(hex(signature));
  expect(await fallback.verify("HMAC", fallbackHmac, signature, text)).toBe(true);
  // Without its first byte the signature has 31 bytes, and the answer must be false rather than an
  // error.
  expect(await fallback.verify("HMAC", fallbackHmac, signature.slice(1), text)).toBe(false);
});

test("refuses what it can't do", async () => {
  const key = await fallback.importKey("raw", bytes(32), "AES-CTR", false, []);
  const nativeKey = await native.importKey("raw", bytes(32), "HKDF", false, ["deriveBits"]);
  await expect(
    fallback.importKey("raw", bytes(32), { name: "HMAC", hash: { name: "SHA-512" } }, false, []),
  ).rejects.toThrow("Only SHA-256 is supported");
  await expect(fallback.importKey("raw", bytes(32), "AES-GCM", false, [])).rejects.toThrow("AES-GCM is not supported");
  // The counter length is checked before the key is read.
  await expect(fallback.encrypt({ name: "AES-CTR", length: 128, counter: bytes(16) }, key, bytes(1))).rejects.toThrow(
    "Only 64-bit AES-CTR counters",
  );
  // HKDF without a hash passes as SHA-256, so the call gets as far as the key and fails on that.
  await expect(fallback.deriveBits({ name: "HKDF" }, nativeKey, 256)).rejects.toThrow(
    "Native CryptoKey cannot be used",
  );
});

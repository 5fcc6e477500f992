/*
 * Builds an object that stands in for SubtleCrypto, with the arithmetic left to a software module.
 * importKey wraps a copy of the raw bytes in a marked plain object, and the other operations that
 * take a key unwrap it again, so keys from the browser's own crypto are refused. Algorithm names
 * and hashes are normalised before they are compared. Each operation is async, so an unsupported
 * request arrives as a rejected promise, as with the real interface.
 */
import { isRecord } from "../../app/values/isRecord.ts";
import type { HashName } from "./softwareCrypto.ts";

/*
 * The few operations of SubtleCrypto with which the Matrix SDK reads and writes secret storage and derives keys from
 * passwords. They take the same arguments and give the same bytes.
 */

interface FallbackCryptoKey {
  /**
   * Tells these keys from native ones; isFallbackKey looks for nothing else.
   */
  __wyndlarkSubtlePolyfillKey: true;
  algorithm: unknown;
  data: Uint8Array;
  usages: string[];
}

const FALLBACK = "the insecure-context crypto fallback";
/**
 * In upper case, because importKey compares them with what nameOf returns.
 */
const KEY_ALGORITHMS = ["HKDF", "PBKDF2", "AES-CTR", "HMAC"];

/**
 * The module is loaded by the first operation that needs it; later imports get the same instance.
 */
const softwareCrypto = () => import("./softwareCrypto.ts");

/**
 * A view may cover only part of its buffer, so offset and length count: a view of 4 bytes in a
 * 16-byte buffer gives 4 bytes, not 16. The slice cuts the tie to the caller's memory, so later
 * writes there change nothing here.
 */
function copyBytes(input: BufferSource): Uint8Array {
  return ArrayBuffer.isView(input)
    ? new Uint8Array(input.buffer, input.byteOffset, input.byteLength).slice()
    : new Uint8Array(input).slice();
}

/** A buffer of exactly the result's length, as SubtleCrypto gives it. */
const toBuffer = (bytes: Uint8Array): ArrayBuffer => new Uint8Array(bytes).buffer;

/**
 * Takes both forms that SubtleCrypto allows, "aes-ctr" or { name: "aes-ctr" }, and gives
 * "AES-CTR". Anything without a text name becomes an empty string, which matches no supported
 * algorithm.
 */
function nameOf(algorithm: unknown): string {
  const name = isRecord(algorithm) ? algorithm.name : algorithm;
  return typeof name === "string" ? name.toUpperCase() : "";
}

/**
 * A missing hash counts as SHA-256, while { name: "sha-512" } becomes "SHA-512".
 */
const normaliseHashName = (hash: unknown): string => (hash === undefined ? "SHA-256" : nameOf(hash));

function requireSha256(hash: unknown): void {
  if (normaliseHashName(hash) !== "SHA-256") throw new Error(`Only SHA-256 is supported by ${FALLBACK}`);
}

function isFallbackKey(key: unknown): key is FallbackCryptoKey {
  return isRecord(key) && key.__wyndlarkSubtlePolyfillKey === true;
}

/**
 * Hands out the stored array itself, not a copy.
 */
function fallbackKeyBytes(key: unknown): Uint8Array {
  if (!isFallbackKey(key)) throw new Error("Native CryptoKey cannot be used by the fallback crypto implementation");
  return key.data;
}

/**
 * Goes through all bytes even after a difference, so the time taken doesn't tell where the first
 * one is. Only a different length ends it early.
 */
function constantTimeEqual(left: Uint8Array, right: Uint8Array): boolean {
  if (left.length !== right.length) return false;
  let difference = 0;
  // XOR leaves the bits that differ and OR gathers them: 0x0f against 0x0e leaves 1, and no later
  // byte can clear it. The lengths are equal here, so the 0 is there only for the type checker.
  for (const [index, byte] of left.entries()) difference |= byte ^ (right[index] ?? 0);
  return difference === 0;
}

/**
 * Serves both directions, because CTR XORs the data with the same key stream either way; the
 * operation only words the error.
 */
async function applyAesCtr(operation: string, algorithm: unknown, key: unknown, data: BufferSource) {
  if (!isRecord(algorithm) || nameOf(algorithm) !== "AES-CTR") {
    throw new Error(`Only AES-CTR ${operation} is supported by ${FALLBACK}`);
  }
  // A missing length passes as 64, but a counter must be given.
  const { length = 64, counter } = algorithm as Partial<AesCtrParams>;
  if (length !== 64 || !counter) throw new Error(`Only 64-bit AES-CTR counters are supported by ${FALLBACK}`);
  const { aesCtr } = await softwareCrypto();
  return toBuffer(aesCtr(fallbackKeyBytes(key), copyBytes(counter), copyBytes(data)));
}

async function sign(algorithm: unknown, key: unknown, data: BufferSource): Promise<ArrayBuffer> {
  if (nameOf(algorithm) !== "HMAC") throw new Error(`Only HMAC signing is supported by ${FALLBACK}`);
  const { hmacSha256 } = await softwareCrypto();
  return toBuffer(hmacSha256(fallbackKeyBytes(key), copyBytes(data)));
}

const isHashName = (name: string): name is HashName => name === "SHA-256" || name === "SHA-512";

/**
 * The length is in bytes here and in deriveHkdf; deriveBits has converted it from bits.
 */
async function derivePbkdf2(algorithm: Partial<Pbkdf2Params>, key: unknown, length: number): Promise<ArrayBuffer> {
  const hash = normaliseHashName(algorithm.hash);
  if (!isHashName(hash)) throw new Error(`Only SHA-256 and SHA-512 PBKDF2 are supported by ${FALLBACK}`);
  const { salt = new Uint8Array(), iterations = 0 } = algorithm;
  const { pbkdf2 } = await softwareCrypto();
  return toBuffer(await pbkdf2(hash, fallbackKeyBytes(key), copyBytes(salt), iterations, length));
}

async function deriveHkdf(algorithm: Partial<HkdfParams>, key: unknown, length: number): Promise<ArrayBuffer> {
  // Needed because hkdfSha256 takes no hash: another one would otherwise be ignored and give
  // different bytes than asked for.
  requireSha256(algorithm.hash);
  const { salt = new Uint8Array(), info = new Uint8Array() } = algorithm;
  const { hkdfSha256 } = await softwareCrypto();
  return toBuffer(hkdfSha256(fallbackKeyBytes(key), copyBytes(salt), copyBytes(info), length));
}

export function createFallbackSubtleCrypto() {
  return {
    async importKey(
      format: string,
      keyData: BufferSource,
      algorithm: unknown,
      _extractable: boolean,
      usages: string[],
    ): Promise<FallbackCryptoKey> {
      if (format !== "raw") throw new Error(`Only raw keys are supported by ${FALLBACK}`);
      const name = nameOf(algorithm);
      if (!KEY_ALGORITHMS.includes(name)) throw new Error(`${name} is not supported by ${FALLBACK}`);
      // The hash has to be checked at import, since sign gets none and always computes HMAC with
      // SHA-256. A plain "HMAC" carries no hash to check.
      if (name === "HMAC" && isRecord(algorithm)) requireSha256(algorithm.hash);
      return { __wyndlarkSubtlePolyfillKey: true, algorithm, data: copyBytes(keyData), usages };
    },

    async deriveBits(algorithm: unknown, key: unknown, length: number): Promise<ArrayBuffer> {
      // A bare name is refused even if it is a known one, because derivation needs the parameters
      // that come with the object.
      const name = isRecord(algorithm) ? nameOf(algorithm) : "";
      // Callers count in bits as in SubtleCrypto, the software code in bytes: 256 becomes 32.
      if (name === "PBKDF2") return derivePbkdf2(algorithm as Partial<Pbkdf2Params>, key, length / 8);
      if (name === "HKDF") return deriveHkdf(algorithm as Partial<HkdfParams>, key, length / 8);
      throw new Error(`Only HKDF and PBKDF2 are supported by ${FALLBACK}`);
    },

    sign,

    async verify(algorithm: unknown, key: unknown, signature: BufferSource, data: BufferSource): Promise<boolean> {
      // Signs the data again and compares, so a signature of the wrong length gives false, while a
      // wrong algorithm or key still rejects.
      return constantTimeEqual(copyBytes(signature), new Uint8Array(await sign(algorithm, key, data)));
    },

    encrypt: (algorithm: unknown, key: unknown, data: BufferSource) => applyAesCtr("encryption", algorithm, key, data),
    decrypt: (algorithm: unknown, key: unknown, data: BufferSource) => applyAesCtr("decryption", algorithm, key, data),

    async digest(algorithm: unknown, data: BufferSource): Promise<ArrayBuffer> {
      if (nameOf(algorithm) !== "SHA-256") throw new Error(`Only SHA-256 digest is supported by ${FALLBACK}`);
      const { digestSha256 } = await softwareCrypto();
      return toBuffer(digestSha256(copyBytes(data)));
    },
  };
}

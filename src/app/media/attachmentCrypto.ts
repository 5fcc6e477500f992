import { decodeBase64, encodeUnpaddedBase64, encodeUnpaddedBase64Url } from "matrix-js-sdk";

/** What opens an encrypted file. It travels inside the encrypted message. */
interface EncryptionRecord {
  v: string;
  /** A JSON Web Key. */
  key: { kty: string; key_ops: string[]; alg: string; k: string; ext: boolean };
  iv: string;
  hashes: { sha256: string };
}

export interface EncryptedFile extends EncryptionRecord {
  /** Where the ciphertext lies. */
  url: string;
}

export function encryptionRecord(v: string, key: string, iv: string, sha256: string): EncryptionRecord {
  return {
    v,
    key: { kty: "oct", key_ops: ["encrypt", "decrypt"], alg: "A256CTR", k: key, ext: true },
    iv,
    hashes: { sha256 },
  };
}

// From raw bytes, because the stand-in for pages without Web Crypto neither makes keys nor reads web keys.
const importKey = (bytes: BufferSource) =>
  crypto.subtle.importKey("raw", bytes, "AES-CTR", false, ["encrypt", "decrypt"]);

const hashOf = async (data: ArrayBuffer) =>
  encodeUnpaddedBase64(new Uint8Array(await crypto.subtle.digest("SHA-256", data)));

export async function encryptAttachmentBytes(
  bytes: ArrayBuffer,
): Promise<{ data: ArrayBuffer; info: EncryptionRecord }> {
  const key = crypto.getRandomValues(new Uint8Array(32));
  // The lower half counts the blocks, and starts at zero so that it can't run over.
  const counter = new Uint8Array(16);
  crypto.getRandomValues(counter.subarray(0, 8));
  const data = await crypto.subtle.encrypt({ name: "AES-CTR", counter, length: 64 }, await importKey(key), bytes);
  const info = encryptionRecord("v2", encodeUnpaddedBase64Url(key), encodeUnpaddedBase64(counter), await hashOf(data));
  return { data, info };
}

/** Fails for bytes other than those that the sender encrypted. */
export async function decryptAttachmentBytes(
  data: ArrayBuffer,
  { v, key, iv, hashes }: EncryptionRecord,
): Promise<ArrayBuffer> {
  if (!key.k || !iv || !hashes.sha256) throw new Error("The file's key, counter or hash is missing");
  if ((await hashOf(data)) !== encodeUnpaddedBase64(decodeBase64(hashes.sha256))) {
    throw new Error("The file doesn't match its hash");
  }
  const cipher = { name: "AES-CTR", counter: decodeBase64(iv), length: v === "v1" || v === "v2" ? 64 : 128 };
  return crypto.subtle.decrypt(cipher, await importKey(decodeBase64(key.k)), data);
}

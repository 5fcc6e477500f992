/*
 * Moves a message's file to and from the media server, for both plain and encrypted rooms.
 * Uploading yields the part to spread into a message: a bare address, or the address with key, IV
 * and hash. Downloading takes that part back and undoes the encryption if `file` is there. Nothing
 * is kept between calls, so the message alone must carry all that decryption needs.
 */
import { createCipheriv, createHash, randomBytes } from "node:crypto";

/** The part of a message that says where its file is: `url` in a plain room, `file` in an encrypted one. */
export interface FileSource {
  url?: string;
  file?: {
    url: string;
    v: string;
    key: { k: string; [field: string]: unknown };
    iv: string;
    hashes: { sha256: string };
  };
}

/** A file is encrypted with AES in counter mode, under a key of its own that travels in the message. */
export async function uploadFile(origin: string, token: string, bytes: Uint8Array, type: string, encrypted: boolean) {
  const post = async (body: Uint8Array, type: string): Promise<string> => {
    const headers = { Authorization: `Bearer ${token}`, "Content-Type": type };
    const request = { method: "POST", headers, body: new Uint8Array(body) };
    const response = await fetch(`${origin}/_matrix/media/v3/upload`, request);
    if (!response.ok) throw new Error(`The upload failed: ${response.status} ${await response.text()}`);
    return (await response.json()).content_uri;
  };
  if (!encrypted) return { url: await post(bytes, type) };

  const key = randomBytes(32);
  // Eight random bytes, then eight zero bytes in which the block counter runs. Starting at zero,
  // it cannot carry into the random half.
  const iv = Buffer.concat([randomBytes(8), Buffer.alloc(8)]);
  const sealed = inCounterMode(bytes, key, iv);
  // The hash covers the encrypted bytes, so a reader can check them before decrypting. The server
  // learns only a generic type.
  const file = {
    url: await post(sealed, "application/octet-stream"),
    v: "v2",
    key: { kty: "oct", alg: "A256CTR", ext: true, key_ops: ["encrypt", "decrypt"], k: key.toString("base64url") },
    iv: unpadded(iv),
    hashes: { sha256: hashOf(sealed) },
  };
  return { file };
}

export async function downloadFile(origin: string, token: string, { url, file }: FileSource): Promise<Buffer> {
  const id = (file?.url ?? url ?? "").replace("mxc://", "");
  const headers = { Authorization: `Bearer ${token}` };
  const response = await fetch(`${origin}/_matrix/client/v1/media/download/${id}`, { headers });
  if (!response.ok) throw new Error(`The download of "${id}" failed: ${response.status}`);
  const bytes = Buffer.from(await response.arrayBuffer());
  if (!file) return bytes;
  if (hashOf(bytes) !== file.hashes.sha256) throw new Error("The file doesn't match its hash");
  return inCounterMode(bytes, Buffer.from(file.key.k, "base64url"), Buffer.from(file.iv, "base64"));
}

/** The same step encrypts and decrypts. */
const inCounterMode = (bytes: Uint8Array, key: Buffer, iv: Buffer) =>
  createCipheriv("aes-256-ctr", key, iv).update(bytes);

const hashOf = (bytes: Uint8Array) => unpadded(createHash("sha256").update(bytes).digest());

/**
 * A 32-byte hash gives 44 characters, of which one "=" goes; both sides of the comparison pass
 * through here.
 */
const unpadded = (bytes: Buffer) => bytes.toString("base64").replace(/=+$/, "");

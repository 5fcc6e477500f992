/*
 * Takes an encrypted file through `downloadMedia` with a mocked `fetch` and a real device store on
 * an in-memory IndexedDB. It follows the fallback from an unusable kept copy to the server, and
 * then the reuse of what the server sent.
 */
import "fake-indexeddb/auto";
import { createClient } from "matrix-js-sdk";
import { expect, onTestFinished, test, vi } from "vitest";
import { CREDENTIAL_KEYS } from "../session/credentials.ts";
import { encryptAttachmentBytes } from "./attachmentCrypto.ts";
import { storeMediaBytes } from "./cache/keptMedia.ts";
import { downloadMedia } from "./downloadMedia.ts";

const client = createClient({ baseUrl: "https://home.example", accessToken: "token" });

test("a damaged copy on the device is replaced by the server's, which then serves without the server", async () => {
  localStorage.setItem(CREDENTIAL_KEYS.accessToken, "token");
  const url = "mxc://home.example/file";
  const { data, info } = await encryptAttachmentBytes(new TextEncoder().encode("minutes").buffer);
  // These seven bytes fail decryption, so the copy is forgotten and the file fetched afresh.
  await storeMediaBytes(url, new ArrayBuffer(7), "");
  const server = vi.spyOn(globalThis, "fetch").mockImplementation(async () => new Response(data));
  onTestFinished(() => server.mockRestore());
  const read = async () => (await downloadMedia(client, url, { encryptedFile: { ...info, url } })).text();

  expect(await read()).toBe("minutes");
  server.mockRejectedValue(new TypeError("Failed to fetch"));
  // The download doesn't wait for its bytes to be stored, so the first reads may still miss them.
  await expect.poll(read).toBe("minutes");
});

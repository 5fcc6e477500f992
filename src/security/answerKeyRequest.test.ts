/*
 * Checks answerKeyRequest against a real SDK client, so the test of whether a key fits is the
 * library's own. Each test makes a key, describes it the way secret storage would, and looks at
 * what reaches the request's resolve mock.
 */
import { createClient, SecretStorage } from "matrix-js-sdk";
import { encodeRecoveryKey } from "matrix-js-sdk/lib/crypto-api/recovery-key.js";
import { beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../app/client/clientState.ts";
import { answerKeyRequest } from "./answerKeyRequest.ts";
import { derivePassphraseKeyBits } from "./restore/derivePassphraseKey.ts";

beforeEach(() => {
  const client = createClient({ baseUrl: "https://example.org" });
  // An empty object is enough here: answerKeyRequest only asks whether there is a crypto module,
  // and checks keys through client.secretStorage.
  setActiveClient(Object.assign(client, { getCrypto: () => ({}) }));
});

async function requestFor(key: Uint8Array<ArrayBuffer>, passphrase?: SecretStorage.PassphraseInfo) {
  // The key check holds values computed from this very key, which is how a wrong key is told from
  // the right one.
  const description = {
    ...(await SecretStorage.calculateKeyCheck(key)),
    algorithm: SecretStorage.SECRET_STORAGE_ALGORITHM_V1_AES,
    name: "",
    // The SDK's type knows no key without a password.
    passphrase: passphrase as SecretStorage.PassphraseInfo,
  };
  const resolve = vi.fn();
  return { id: "1", name: "m.megolm_backup.v1", opts: { keys: { theKey: description } }, resolve, reject: vi.fn() };
}

test("only the right backup password gives a key", async () => {
  const passphrase = { algorithm: "m.pbkdf2", salt: "salt", iterations: 1000 } as const;
  const key = await derivePassphraseKeyBits("backup password", passphrase.salt, passphrase.iterations);
  const request = await requestFor(key, passphrase);
  await expect(answerKeyRequest(request, "backup pasword")).rejects.toThrow("Failed to derive key");
  expect(request.resolve).not.toHaveBeenCalled();
  await answerKeyRequest(request, "backup password");
  expect(request.resolve).toHaveBeenCalledExactlyOnceWith(["theKey", key]);
});

test("a key that comes from no password takes the backup code", async () => {
  const key = Uint8Array.from({ length: 32 }, (_, index) => index);
  const request = await requestFor(key);
  // With no passphrase details and a text that isn't a backup code, there is no key to try, so the
  // loop ends in the error.
  await expect(answerKeyRequest(request, "some password")).rejects.toThrow("Failed to derive key");
  // The spaces and the line break stand for a carelessly pasted code.
  await answerKeyRequest(request, `  ${encodeRecoveryKey(key)}\n`);
  expect(request.resolve).toHaveBeenCalledExactlyOnceWith(["theKey", key]);
});

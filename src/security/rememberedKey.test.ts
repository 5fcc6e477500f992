/*
 * Stores, reads and removes a recovery key through the module's own functions, with real
 * encryption and the page's localStorage. Storage is emptied before each test and stubbed globals
 * are put back after it, so no test sees another's key or crypto.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  cleanupUnscopedSskKeys,
  getSskStorageInfo,
  getSskStorageInfoAsync,
  removeSskFromBrowser,
  retrieveSskFromBrowser,
  storeSskInBrowser,
} from "./rememberedKey.ts";

const ANN = "@ann:example.org";
const HOME = "https://example.org";
const KEY = "EsT4 SwpM L8YA sV9e";

beforeEach(() => localStorage.clear());
afterEach(() => void vi.unstubAllGlobals());

/** A page served over plain HTTP. */
function withoutSubtleCrypto(): void {
  // The browser's getRandomValues refuses to run on a foreign object, so it is bound to the real
  // one before it moves into the stub. The stub has no subtle, as on a page without HTTPS.
  const getRandomValues = globalThis.crypto.getRandomValues.bind(globalThis.crypto);
  vi.stubGlobal("crypto", { getRandomValues });
}

// The two functions of a row switch the crypto before storing and before reading, which shows that
// both ways share one format.
test.each([
  ["the browser's crypto", "the software", () => {}, withoutSubtleCrypto],
  ["the software", "the browser's crypto", withoutSubtleCrypto, () => vi.unstubAllGlobals()],
])("a key locked by %s is opened by %s", async (_, __, beforeStore, beforeRead) => {
  beforeStore();
  await storeSskInBrowser(ANN, KEY, "backup password", HOME);
  beforeRead();
  expect(await retrieveSskFromBrowser(ANN, "backup password", HOME)).toBe(KEY);
  // A wrong password has to reject, because null already means that no key is remembered.
  await expect(retrieveSskFromBrowser(ANN, "another one", HOME)).rejects.toThrow("Incorrect passphrase");
});

test("is kept for one account on one homeserver, until it is removed", async () => {
  await storeSskInBrowser(ANN, KEY, "backup password", HOME);
  expect(getSskStorageInfo(ANN, HOME)).toEqual({ method: "browser", hasSSK: true });
  expect(await getSskStorageInfoAsync(ANN, HOME)).toEqual({ method: "browser", hasSSK: true });
  expect(getSskStorageInfo(ANN, "https://elsewhere.org").hasSSK).toBe(false);
  expect(await retrieveSskFromBrowser(ANN, "backup password", "https://elsewhere.org")).toBeNull();

  // This name lacks the homeserver, so the cleanup takes it and leaves the key stored above.
  localStorage.setItem(`tamsel-ssk:${ANN}`, "of an earlier version");
  await cleanupUnscopedSskKeys(ANN);
  expect(localStorage.getItem(`tamsel-ssk:${ANN}`)).toBeNull();
  expect(getSskStorageInfo(ANN, HOME).hasSSK).toBe(true);

  await removeSskFromBrowser(ANN, HOME);
  expect(getSskStorageInfo(ANN, HOME)).toEqual({ method: "none", hasSSK: false });
});

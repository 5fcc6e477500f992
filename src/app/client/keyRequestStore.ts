import type { CryptoCallbacks } from "matrix-js-sdk/lib/crypto-api/index.js";
import { create } from "zustand";

type KeyCallback = NonNullable<CryptoCallbacks["getSecretStorageKey"]>;

/** What the crypto module says about the keys that would do, by key ID. */
export type SecretStorageKeyQuestion = Parameters<KeyCallback>[0];
/** The ID and the 32 bytes of a key; nothing when the user has none to give. */
export type SecretStorageKeyAnswer = Awaited<ReturnType<KeyCallback>>;

/** A request that waits for the key prompt. */
export interface SecretStorageKeyRequest {
  id: string;
  opts: SecretStorageKeyQuestion;
  /** The secret to be read or written. */
  name: string;
  resolve(answer: SecretStorageKeyAnswer): void;
  reject(error: Error): void;
}

interface CachedSecretStorageKey {
  keyId: string;
  key: Uint8Array<ArrayBuffer>;
  timestamp: number;
}

interface SecretStorageKeyState {
  pendingRequest: SecretStorageKeyRequest | null;
  /** The last key that the prompt gave. */
  cachedKey: CachedSecretStorageKey | null;
  setPendingRequest(request: SecretStorageKeyRequest | null): void;
  setCachedKey(key: CachedSecretStorageKey | null): void;
}

/** Where a question of the crypto module meets the prompt that answers it. */
export const useSecretStorageKeyStore = create<SecretStorageKeyState>()((set) => ({
  pendingRequest: null,
  cachedKey: null,
  setPendingRequest: (pendingRequest) => set({ pendingRequest }),
  setCachedKey: (cachedKey) => set({ cachedKey }),
}));

const SECRET_STORAGE_KEY_CACHE_MS = 5 * 60 * 1000;
const REQUEST_TIMEOUT_MS = 5 * 60 * 1000;

const firstKeyId = (question: SecretStorageKeyQuestion): string | undefined => Object.keys(question.keys)[0];

/** Answers with the key that the user gave a moment ago, else asks for it through the prompt. */
export async function requestSecretStorageKey(
  opts: SecretStorageKeyQuestion,
  name: string,
): Promise<SecretStorageKeyAnswer> {
  console.info("[SecretStorage] Key requested:", name, Object.keys(opts.keys));
  const { cachedKey, setCachedKey } = useSecretStorageKeyStore.getState();
  if (cachedKey) {
    const fresh = Date.now() - cachedKey.timestamp < SECRET_STORAGE_KEY_CACHE_MS;
    if (fresh && cachedKey.keyId === firstKeyId(opts)) return [cachedKey.keyId, cachedKey.key];
    setCachedKey(null);
  }
  return await askUser(opts, name);
}

function askUser(opts: SecretStorageKeyQuestion, name: string): Promise<SecretStorageKeyAnswer> {
  const { pendingRequest: earlier, setPendingRequest, setCachedKey } = useSecretStorageKeyStore.getState();
  const id = Math.random().toString(36).slice(2);
  const leaveSlot = () => {
    if (useSecretStorageKeyStore.getState().pendingRequest?.id === id) setPendingRequest(null);
  };

  return new Promise((resolve, reject) => {
    const timeout = setTimeout(
      () => request.reject(new Error("Secret storage key request timed out")),
      REQUEST_TIMEOUT_MS,
    );
    const request: SecretStorageKeyRequest = {
      id,
      opts,
      name,
      resolve(answer) {
        clearTimeout(timeout);
        leaveSlot();
        if (answer) setCachedKey({ keyId: answer[0], key: answer[1], timestamp: Date.now() });
        resolve(answer);
        // The prompt shows one request only: the one that lost its place gets the same answer, if it fits.
        earlier?.resolve(answer && answer[0] in earlier.opts.keys ? answer : null);
      },
      reject(error) {
        clearTimeout(timeout);
        leaveSlot();
        reject(error);
        earlier?.reject(error);
      },
    };
    setPendingRequest(request);
  });
}

/** The user closes the prompt without a key. */
export function cancelSecretStorageKeyRequest(): void {
  const { pendingRequest } = useSecretStorageKeyStore.getState();
  if (!pendingRequest) return;
  console.info("[SecretStorage] Cancelling pending request:", pendingRequest.id);
  pendingRequest.reject(new Error("User cancelled secret storage key request"));
}

export function clearCachedSecretStorageKey(): void {
  console.info("[SecretStorage] Clearing cached key");
  useSecretStorageKeyStore.getState().setCachedKey(null);
}

import {
  requestSecretStorageKey,
  type SecretStorageKeyAnswer,
  type SecretStorageKeyQuestion,
} from "./keyRequestStore.ts";

/**
 * How the crypto module gets at the account's secrets. No prompt may open while the encryption starts: it is
 * set up later, by its own dialogs.
 */
export function secretStorageKeyCallback(isCryptoStarting: () => boolean) {
  return async function getSecretStorageKey(
    question: SecretStorageKeyQuestion,
    name: string,
  ): Promise<SecretStorageKeyAnswer> {
    const starting = isCryptoStarting();
    const keyIds = Object.keys(question.keys);
    console.info("[CryptoCallbacks] SDK requesting secret storage key:", name, { keyIds, starting });
    if (starting) return null;
    try {
      const answer = await requestSecretStorageKey(question, name);
      console.info(
        answer ? "[CryptoCallbacks] Key provided successfully" : "[CryptoCallbacks] User cancelled key request",
      );
      return answer;
    } catch (error) {
      console.error("[CryptoCallbacks] Error getting secret storage key:", error);
      return null;
    }
  };
}

import { getClient } from "../app/client/clientState.ts";
import type { SecretStorageKeyRequest } from "../app/client/keyRequestStore.ts";
import { translate } from "../text/translate.ts";
import { withSubtleCrypto } from "./plainHttp/installFallbackSubtleCrypto.ts";
import { derivePassphraseKeyBits } from "./restore/derivePassphraseKey.ts";
import { decodeRecoveryKeyText, isRecoveryKeyText } from "./restore/recoveryKeyText.ts";

type KeyDescription = SecretStorageKeyRequest["opts"]["keys"][string];

/** A text that looks like a backup code may still be a password. */
async function keysFor(text: string, { passphrase }: KeyDescription): Promise<Uint8Array<ArrayBuffer>[]> {
  const keys = isRecoveryKeyText(text) ? [decodeRecoveryKeyText(text)] : [];
  if (!passphrase?.salt || !passphrase.iterations) return keys;
  return [...keys, await derivePassphraseKeyBits(text, passphrase.salt, passphrase.iterations)];
}

/**
 * Hands the crypto module the key that the typed backup password or code stands for. Only one that fits: the module
 * would lock secrets with any other just as well, and nobody could open them again.
 */
export async function answerKeyRequest(request: SecretStorageKeyRequest, text: string): Promise<void> {
  const client = getClient();
  if (!client) throw new Error(translate("widgets.passphrase.noClient"));
  if (!client.getCrypto()) throw new Error(translate("widgets.passphrase.noCrypto"));
  await withSubtleCrypto(async () => {
    for (const [keyId, description] of Object.entries(request.opts.keys)) {
      for (const key of await keysFor(text, description)) {
        if (!(await client.secretStorage.checkKey(key, description))) continue;
        request.resolve([keyId, key]);
        return;
      }
    }
    throw new Error(translate("widgets.passphrase.deriveFailed"));
  });
}

/*
 * Sums up the encryption state in one line of comma-joined tokens, such as
 * "Desktop,Chrome,DevVerified,KeysIn4S,KeysCached,SSReady,Keys:MSU". The checks run side by side,
 * and those that ask the SDK turn a rejection into a token of their own, so one failed check
 * doesn't hide the others.
 */
import type { MatrixClient } from "matrix-js-sdk";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import { readAccountData } from "../secretStorage/accountData.ts";

const IDENTITY_SECRETS = [
  ["m.cross_signing.master", "M"],
  ["m.cross_signing.self_signing", "S"],
  ["m.cross_signing.user_signing", "U"],
] as const;

function engineTokens(agent: string): string[] {
  const system = /iPhone|iPad/.test(agent) ? "iOS" : agent.includes("Android") ? "Android" : "Desktop";
  // The order matters: Chrome's user agent names Safari too, so with Safari first Chrome would be
  // taken for it.
  const browser = ["Chrome", "Safari", "Firefox"].find((name) => agent.includes(name));
  return browser ? [system, browser] : [system];
}

async function deviceToken(client: MatrixClient, crypto: CryptoApi): Promise<string[]> {
  const userId = client.getUserId();
  const deviceId = client.getDeviceId();
  // An empty list vanishes in the flattening, so the line then has no device token at all.
  if (!userId || !deviceId) return [];
  const status = await crypto.getDeviceVerificationStatus(userId, deviceId);
  return [status?.crossSigningVerified ? "DevVerified" : "DevNotVerified"];
}

async function identityTokens(crypto: CryptoApi): Promise<string[]> {
  const { privateKeysInSecretStorage, privateKeysCachedLocally } = await crypto.getCrossSigningStatus();
  // The user-signing key doesn't count here: master and self-signing alone give "KeysCached".
  const { masterKey, selfSigningKey } = privateKeysCachedLocally;
  return [
    privateKeysInSecretStorage ? "KeysIn4S" : "NoKeysIn4S",
    masterKey && selfSigningKey ? "KeysCached" : "NoCache",
  ];
}

async function secretsToken(client: MatrixClient): Promise<string[]> {
  // Looks only at whether the entry exists, not whether it opens. Without the user-signing one the
  // token is "Keys:MS_"; a read that fails replaces the whole token with "KeyCheckErr".
  const marks = IDENTITY_SECRETS.map(async ([type, mark]) => ((await readAccountData(client, type)) ? mark : "_"));
  return [`Keys:${(await Promise.all(marks)).join("")}`];
}

/** A few words on the state of this device's encryption, which people can pass on with a failure. Holds no secret. */
export async function buildCryptoDiagnostic(client: MatrixClient): Promise<string> {
  const crypto = client.getCrypto();
  if (!crypto) return "NoCrypto";
  try {
    const tokens = await Promise.all([
      engineTokens(navigator.userAgent),
      deviceToken(client, crypto).catch(() => ["DevStatusErr"]),
      identityTokens(crypto).catch(() => ["CSStatusErr"]),
      crypto.isSecretStorageReady().then(
        (ready) => [ready ? "SSReady" : "SSNotReady"],
        () => ["SSErr"],
      ),
      secretsToken(client).catch(() => ["KeyCheckErr"]),
    ]);
    return tokens.flat().join(",");
  } catch (error) {
    // Reached when something throws outright instead of rejecting. An empty message becomes
    // "unknown".
    return `DiagErr:${(error instanceof Error && error.message.slice(0, 20)) || "unknown"}`;
  }
}

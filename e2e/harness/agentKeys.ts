import type { IContent } from "matrix-js-sdk";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import type { Peer } from "./peer.ts";
import { until } from "./peerClient.ts";

export const BACKUP_KEY = "com.wyndlark.agent_backup_key";
export const SIGNING_KEYS = "com.wyndlark.agent_signing_keys";

/** At the first sign-in: an identity and a key backup, whose secrets go to the owner for keeping. */
export async function setUpKeys(agent: Peer, chatId: string): Promise<void> {
  const crypto = cryptoOf(agent);
  await crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: (send) => send(null) });
  await crypto.resetKeyBackup();
  const { backup, ...bundle } = (await crypto.exportSecretsBundle?.()) ?? {};
  if (!backup) throw new Error(`${agent.username} has no backup key`);
  await agent.send(chatId, { version: backup.backup_version, key: backup.key }, BACKUP_KEY);
  await agent.send(chatId, { bundle }, SIGNING_KEYS);
}

/** On an empty device: asks the owner for both secrets, and opens the backup with them. */
export async function regainKeys(agent: Peer, chatId: string, owner: string, version: string): Promise<void> {
  const ask = async (type: string, request: object): Promise<IContent> => {
    await agent.send(chatId, request, `${type}_request`);
    return (await agent.waitFor(chatId, (event) => event.type === type && event.sender === owner, 60_000)).content;
  };
  const { key } = await ask(BACKUP_KEY, { version });
  const { bundle } = await ask(SIGNING_KEYS, {});
  const crypto = cryptoOf(agent);
  await crypto.importSecretsBundle?.(bundle);
  await crypto.crossSignDevice(agent.deviceId);
  await crypto.storeSessionBackupPrivateKey(Buffer.from(key, "base64"), version);
  await crypto.checkKeyBackupAndEnable();
  await crypto.restoreKeyBackup();
}

/** Waits until the server's backup holds as many room keys as this device. The SDK takes up to ten seconds to begin. */
export async function untilBackedUp(agent: Peer): Promise<void> {
  const crypto = cryptoOf(agent);
  await until(`the keys of ${agent.username} in its backup`, async () => {
    const [keys, check] = await Promise.all([crypto.exportRoomKeys(), crypto.checkKeyBackupAndEnable()]);
    return (check?.backupInfo.count ?? 0) >= keys.length;
  });
}

export function cryptoOf({ client }: Peer): CryptoApi {
  const crypto = client.getCrypto();
  if (!crypto) throw new Error("The client has no encryption");
  return crypto;
}

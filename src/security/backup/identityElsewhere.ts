import type { IMyDevice, MatrixClient } from "matrix-js-sdk";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";
import { APPROVER_RECENT_MS } from "../approval/approverDevices.ts";
import { holdsPublishedIdentity } from "./accountIdentity.ts";

type PublishedKeys = Awaited<ReturnType<MatrixClient["downloadKeysForUsers"]>>;

/**
 * Whether another device can hand this one the account's identity. A new one in its place would cut that device off from
 * the people who write to it.
 */
export async function isIdentityElsewhere(client: MatrixClient): Promise<boolean> {
  if (await holdsPublishedIdentity(client)) return false;
  const userId = client.getSafeUserId();
  const [keys, { devices }] = await Promise.all([
    repeatPassing(() => client.downloadKeysForUsers([userId])),
    repeatPassing(() => client.getDevices()),
  ]);
  const others = devices.filter((device) => device.device_id !== client.getDeviceId());
  return others.some((device) => canHandOver(device, userId, keys));
}

/** It must be in use, and the identity must vouch for it: a bot's device would never answer. */
export function canHandOver(
  { device_id: deviceId, last_seen_ts: lastSeen }: IMyDevice,
  userId: string,
  { device_keys: deviceKeys, self_signing_keys: signingKeys }: PublishedKeys,
  now = Date.now(),
): boolean {
  const signatures = deviceKeys[userId]?.[deviceId]?.signatures?.[userId] ?? {};
  const isVouchedFor = Object.keys(signingKeys?.[userId]?.keys ?? {}).some((keyId) => keyId in signatures);
  // A server that doesn't tell is no sign of a lost device.
  return isVouchedFor && now - (lastSeen ?? now) < APPROVER_RECENT_MS;
}

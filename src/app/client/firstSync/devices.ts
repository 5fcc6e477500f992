/*
 * Signs out devices of the account that are no longer in use. One selection picks them by age, the
 * other by number, and both hand their IDs to the same removal, which fetches the list, deletes
 * and logs. That removal catches what fails, so its callers' promises resolve even when the server
 * refuses. A deletion is first tried without a password and repeated with one only when the server
 * demands it.
 */
import type { IMyDevice, MatrixClient } from "matrix-js-sdk";
import { readAuthDemand } from "../../session/passwordCheck/authDemand.ts";
import { passwordAnswer } from "../../session/passwordCheck/passwordCheck.ts";
import { usePasswordCheckStore } from "../../session/passwordCheck/passwordCheckStore.ts";

const DAY_MS = 24 * 60 * 60 * 1000;
const MAX_DEVICES = 10;
const DEVICE_PRUNE_AGE_MS = 60 * DAY_MS;
const RECENT_DEVICE_MS = DAY_MS;

type Device = Pick<IMyDevice, "device_id" | "last_seen_ts">;
type Selection = (devices: Device[], ownId: string) => string[];

/** Devices that nobody has used for two months. */
export function staleDeviceIds(devices: Device[], ownId: string, now = Date.now()): string[] {
  // A device without a last-seen time stays, as its age is unknown. One seen 61 days ago goes, one
  // at exactly 60 stays.
  return devices
    .filter(
      ({ device_id, last_seen_ts }) => device_id !== ownId && last_seen_ts && now - last_seen_ts > DEVICE_PRUNE_AGE_MS,
    )
    .map((device) => device.device_id);
}

/** The longest unused devices beyond the tenth. One that was in use today always stays. */
export function excessDeviceIds(devices: Device[], ownId: string, now = Date.now()): string[] {
  // Without a time a device counts as seen right now: it sorts to the front, and the test for a
  // day keeps it even beyond the tenth.
  const lastSeen = (device: Device) => device.last_seen_ts ?? now;
  // Newest first, so the cut passes over the ten latest. Of 13 devices three are left, and those
  // among them that are this one or were seen within a day stay too.
  return devices
    .toSorted((one, other) => lastSeen(other) - lastSeen(one))
    .slice(MAX_DEVICES)
    .filter((device) => device.device_id !== ownId && now - lastSeen(device) > RECENT_DEVICE_MS)
    .map((device) => device.device_id);
}

export const pruneStaleDevices = (client: MatrixClient, ownId: string): Promise<void> =>
  removeDevices(client, ownId, staleDeviceIds, { action: "device deletion", failure: "Auto-prune" });

export const capDevices = (client: MatrixClient, ownId: string): Promise<void> =>
  removeDevices(client, ownId, excessDeviceIds, { action: "device cap", failure: "Device cap" });

async function removeDevices(
  client: MatrixClient,
  ownId: string,
  select: Selection,
  words: { action: string; failure: string },
): Promise<void> {
  try {
    const { devices } = await client.getDevices();
    const deviceIds = select(devices, ownId);
    if (deviceIds.length === 0) return;
    console.info(`[Device Cleanup] Removing ${deviceIds.length} old devices`);
    await deleteDevicesWithAuth(client, deviceIds);
    console.info(`[Device Cleanup] Removed ${deviceIds.length} old devices`);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    // A refusal is told from other failures by its text alone. It gets here when no password was
    // at hand to answer with.
    if (/401|Unauthorized|password/.test(message)) {
      console.info(`[Device Cleanup] Server requires auth for ${words.action} — skipping`);
    } else {
      console.warn(`[Device Cleanup] ${words.failure} failed (non-fatal):`, message);
    }
  }
}

/** Answers the server's question for the password with the one typed at sign-in, which is good for one such answer. */
export async function deleteDevicesWithAuth(client: MatrixClient, deviceIds: string[]): Promise<void> {
  if (deviceIds.length === 0) return;
  try {
    await client.deleteMultipleDevices(deviceIds);
  } catch (error) {
    // The answer must name the session that the refusal opened. Without that or a password, the
    // first error goes to the caller.
    const session = readAuthDemand(error)?.session;
    const { preProvidedPassword: password, setPreProvidedPassword } = usePasswordCheckStore.getState();
    if (!session || !password) throw error;
    await client.deleteMultipleDevices(deviceIds, passwordAnswer(client.getSafeUserId(), password, session));
    setPreProvidedPassword(null);
  }
}

import type { IMyDevice, MatrixClient } from "matrix-js-sdk";
import { toDeviceEntry } from "../../model/devices/deviceEntry.ts";

const MAX_APPROVER_DEVICES = 4;
export const APPROVER_RECENT_MS = 14 * 24 * 60 * 60 * 1000;

/** A device that can let this one read the user's chats. */
export interface ApproverDevice {
  deviceId: string;
  displayName: string;
  lastSeenTs: number;
  userAgent?: string;
}

/** The user's other devices that are likely to answer, the best first. */
export async function listApproverDevices(client: MatrixClient): Promise<ApproverDevice[]> {
  const { devices } = await client.getDevices();
  return selectApproverDevices(devices, client.getDeviceId()).map((device) => {
    const { deviceId, lastSeenTs, userAgent } = toDeviceEntry(device);
    return { deviceId, displayName: device.display_name ?? "", lastSeenTs, userAgent };
  });
}

export function selectApproverDevices(devices: IMyDevice[], ownDeviceId: string | null, now = Date.now()): IMyDevice[] {
  return devices
    .filter((device) => device.device_id && device.device_id !== ownDeviceId)
    .filter((device) => hasProductDeviceName(device) || lastSeen(device) >= now - APPROVER_RECENT_MS)
    .toSorted(
      (one, other) =>
        Number(hasProductDeviceName(other)) - Number(hasProductDeviceName(one)) || lastSeen(other) - lastSeen(one),
    )
    .slice(0, MAX_APPROVER_DEVICES);
}

const lastSeen = (device: IMyDevice): number => device.last_seen_ts ?? 0;

/** The app names its devices after itself; other clients can't answer its questions as well. */
const hasProductDeviceName = (device: IMyDevice): boolean => /wyndlark/i.test(device.display_name ?? "");

import type { IMyDevice } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { translate } from "../../text/translate.ts";

const STALE_DEVICE_AGE_MS = 30 * 24 * 60 * 60 * 1000;

/** One device of the user's account. */
export interface DeviceEntry {
  deviceId: string;
  displayName: string;
  /** 0 when the server doesn't know. */
  lastSeenTs: number;
  userAgent?: string;
  /** The one that the app runs on. */
  isCurrent: boolean;
}

/** Not used for a month. */
export const isStaleDevice = ({ isCurrent, lastSeenTs }: DeviceEntry): boolean =>
  !isCurrent && lastSeenTs > 0 && Date.now() - lastSeenTs > STALE_DEVICE_AGE_MS;

export const isNeverSeenDevice = ({ isCurrent, lastSeenTs }: DeviceEntry): boolean => !isCurrent && lastSeenTs === 0;

/** Those in use stay, so that there is always one that can approve a new sign-in. */
export const isRemovableDevice = (device: DeviceEntry): boolean => isStaleDevice(device) || isNeverSeenDevice(device);

export function toDeviceEntry(device: IMyDevice): DeviceEntry {
  return {
    deviceId: device.device_id,
    displayName: device.display_name || translate("settings.devices.unnamed"),
    lastSeenTs: device.last_seen_ts ?? 0,
    userAgent: userAgentOf({ ...device }),
    isCurrent: false,
  };
}

/** Servers tell it under a name of its own until it's part of the protocol. */
function userAgentOf(device: Record<string, unknown>): string | undefined {
  const told = device["org.matrix.msc3852.last_seen_user_agent"] ?? device.last_seen_user_agent;
  return typeof told === "string" ? told : undefined;
}

/** The devices as the last start of the app kept them. */
export function readDeviceEntries(kept: unknown): DeviceEntry[] {
  return Array.isArray(kept) ? kept.filter(isDeviceEntry) : [];
}

function isDeviceEntry(value: unknown): value is DeviceEntry {
  return (
    isRecord(value) &&
    typeof value.deviceId === "string" &&
    typeof value.displayName === "string" &&
    typeof value.lastSeenTs === "number"
  );
}

/** This device first, then the most recently used. */
export function orderDevices(devices: DeviceEntry[], currentDeviceId: string | null): DeviceEntry[] {
  return devices
    .map((device) => ({ ...device, isCurrent: device.deviceId === currentDeviceId }))
    .toSorted((one, other) => Number(other.isCurrent) - Number(one.isCurrent) || other.lastSeenTs - one.lastSeenTs);
}

import { getClient } from "../../app/client/clientState.ts";
import { toDeviceEntry } from "../../model/devices/deviceEntry.ts";
import { formatDeviceName } from "../../model/devices/deviceNames.ts";

/** What the user calls another device of the account; nothing when the server doesn't tell. */
export async function fetchDeviceLabel(deviceId: string): Promise<string | null> {
  try {
    const device = await getClient()?.getDevice(deviceId);
    return device ? formatDeviceName(toDeviceEntry(device)) : null;
  } catch {
    return null;
  }
}

import { deviceStorage } from "../../storage/quietStorage.ts";
import { withTimeout } from "../../waiting/withTimeout.ts";

const LIST_LIMIT_MS = 5000;
const DURABLE_DEVICE_KEY = "matrix_durable_device_id";

/** Whose client started last in this browser, and so whose the databases are. */
export const LAST_USER_KEY = "matrix_last_user_id";
export const LAST_DEVICE_KEY = "matrix_last_device_id";

/*
 * The device whose crypto store lies in this browser. A log-in offers its ID again, so that a lost session record doesn't
 * cost the device its keys. It is forgotten wherever the crypto store is deleted: under an old ID everybody
 * else would reject the keys of a new store.
 */
export function readDurableDeviceId(): string | undefined {
  return deviceStorage.read(DURABLE_DEVICE_KEY) || undefined;
}

export function saveDurableDeviceId(deviceId: string): void {
  deviceStorage.write(DURABLE_DEVICE_KEY, deviceId);
}

export function forgetDurableDeviceId(): void {
  deviceStorage.remove(DURABLE_DEVICE_KEY);
}

/** Browsers also drop databases by themselves. Nothing where the browser can't tell. */
export async function hasCryptoStore(): Promise<boolean | undefined> {
  try {
    const databases = await withTimeout(indexedDB.databases(), LIST_LIMIT_MS, "Listing the databases");
    return databases.some(({ name }) => name?.endsWith("matrix-sdk-crypto"));
  } catch {
    return undefined;
  }
}

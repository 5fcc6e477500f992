import { isNativeApp } from "../../app/platform.ts";
import { appStorage } from "../../app/storage/appStorage.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";

/** Where read marks wait until the server confirms them, in local storage. */
export const pendingReadKey = (userId: string): string => `wyndlark.pending_read.${userId}`;

/** The same in the phone's own store. */
export const nativePendingReadKey = (userId: string): string => `wyndlark.pending_read_native.${userId}`;

export async function forgetPendingReads(userId: string): Promise<void> {
  deviceStorage.remove(pendingReadKey(userId));
  if (isNativeApp()) await appStorage.remove(nativePendingReadKey(userId));
}

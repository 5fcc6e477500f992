/*
 * Holds what the phone last said about its pushes in one shared object, which syncPusher and
 * handOverAlertKeys read without asking again. Until refreshNativePushState has succeeded, pushes
 * count as unavailable and both do nothing.
 */
import { APP_CONFIG } from "../../app/config.ts";
import { type NotificationPermissionState, Push } from "../../app/native/plugins.ts";
import { IS_IOS } from "../../app/platform.ts";
import { choosePushAppId } from "./pushAppIds.ts";

interface NativePushState {
  /** The phone can receive pushes, and there is a gateway to send them. */
  available: boolean;
  /**
   * Matters on iOS alone, where it chooses between the two app IDs.
   */
  sandbox: boolean;
  permission: NotificationPermissionState;
}

/** Written into every pusher. */
export const PUSH_GATEWAY_URL = APP_CONFIG.pushGatewayUrl;

/** What the phone said last about its pushes. */
export const nativePushState: NativePushState = { available: false, sandbox: false, permission: "denied" };

export async function refreshNativePushState(): Promise<NativePushState> {
  try {
    // Both answers must arrive before a field changes, so a failure of either leaves the old
    // sandbox and permission in place.
    const [{ available, sandbox }, { notifications }] = await Promise.all([
      Push.isAvailable(),
      Push.checkPermissions(),
    ]);
    nativePushState.available = available && Boolean(PUSH_GATEWAY_URL);
    nativePushState.sandbox = Boolean(sandbox);
    nativePushState.permission = notifications;
  } catch (error) {
    console.warn("[Push] Native push state unavailable:", error);
    nativePushState.available = false;
  }
  return nativePushState;
}

/** Asks the user. */
export async function requestNativePushPermission(): Promise<NotificationPermissionState> {
  // Unlike the refresh, this lets an error through to the caller and leaves the noted permission
  // as it was.
  const { notifications } = await Push.requestPermissions();
  nativePushState.permission = notifications;
  return notifications;
}

export function pushAppIdFor(service?: string): string {
  return choosePushAppId({ ios: IS_IOS, sandbox: nativePushState.sandbox }, service);
}

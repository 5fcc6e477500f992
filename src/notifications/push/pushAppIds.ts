const PUSH_APP_ID_IOS_PRODUCTION = "com.wyndlark.im.ios.production";
const PUSH_APP_ID_IOS_SANDBOX = "com.wyndlark.im.ios";
const PUSH_APP_ID_ANDROID = "com.wyndlark.im.android";
export const PUSH_APP_ID_ANDROID_EMAS = "com.wyndlark.im.android.emas";

/** Registrations under other IDs belong to other apps. */
export const PUSH_APP_IDS: readonly string[] = [
  PUSH_APP_ID_IOS_PRODUCTION,
  PUSH_APP_ID_IOS_SANDBOX,
  PUSH_APP_ID_ANDROID,
  PUSH_APP_ID_ANDROID_EMAS,
];

interface PushDevice {
  ios: boolean;
  /** Its tokens belong to the sandbox push service. */
  sandbox: boolean;
}

/** The ID under which the push gateway finds the way to a device, by the service that issued its token. */
export function choosePushAppId({ ios, sandbox }: PushDevice, service?: string): string {
  if (ios) return sandbox ? PUSH_APP_ID_IOS_SANDBOX : PUSH_APP_ID_IOS_PRODUCTION;
  return service === "emas" ? PUSH_APP_ID_ANDROID_EMAS : PUSH_APP_ID_ANDROID;
}

import { Capacitor } from "@capacitor/core";

/** Whether the page runs inside the phone app's native shell. */
export const isNativeApp = (): boolean => Capacitor.isNativePlatform();
export const isIOS = (): boolean => Capacitor.getPlatform() === "ios";
export const isAndroid = (): boolean => Capacitor.getPlatform() === "android";

/** The same answers, taken once when the page loads. */
export const IS_NATIVE_APP = isNativeApp();
export const IS_IOS = isIOS();
export const IS_ANDROID = isAndroid();

export const hasNativeNotifications = IS_NATIVE_APP;
export const hasNativeDownloads = IS_NATIVE_APP;
export const hasPasswordManager = IS_ANDROID || IS_IOS;

/** A browser on an iPhone, iPad or iPod. An iPad may call itself a Mac; no Mac has a touch screen. */
export function isAppleTouchWeb(): boolean {
  if (typeof navigator === "undefined") return false;
  if (/iPhone|iPad|iPod/.test(navigator.userAgent)) return true;
  return navigator.platform === "MacIntel" && navigator.maxTouchPoints > 1;
}

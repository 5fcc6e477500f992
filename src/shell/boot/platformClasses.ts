import { isAppleTouchWeb, isAndroid, isIOS, isNativeApp } from "../../app/platform.ts";

/** Marks the page's body for the style sheet. A browser on an iPhone or iPad looks like the iOS app. */
export function applyPlatformClasses(): void {
  const touchWeb = isAppleTouchWeb();
  if (!isNativeApp() && !touchWeb) return;
  const { classList } = document.body;
  classList.add("app-native");
  if (isIOS() || touchWeb) classList.add("app-ios");
  if (isAndroid()) classList.add("app-android");
}

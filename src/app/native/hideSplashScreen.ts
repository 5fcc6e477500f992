import { isNativeApp } from "../platform.ts";
import { SplashScreen } from "./plugins.ts";

const SPLASH_MAX_MS = 4000;
let hidden = false;

/** Fades the launch image out once the first screen has been painted, or after a while in any case. */
export function hideSplashScreen(): void {
  if (!isNativeApp()) return;
  requestAnimationFrame(() => requestAnimationFrame(hideOnce));
  setTimeout(hideOnce, SPLASH_MAX_MS);
}

function hideOnce(): void {
  if (hidden) return;
  hidden = true;
  void SplashScreen.hide({ fadeOutDuration: 250 }).catch(() => {});
}

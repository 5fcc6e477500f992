import { isAppleTouchWeb, isIOS, isNativeApp } from "../platform.ts";

/** Of the window, or of the shorter side of a touch screen. */
const MOBILE_LAYOUT_MAX_WIDTH = 750;

/** Whether the phone layout holds whatever the size of the window. An iPad always gets it. */
function isAlwaysMobile(): boolean {
  return isAppleTouchWeb() || (isNativeApp() && isIOS());
}

/** Whether to show one pane at a time with tabs at the foot, or all panes side by side. */
export function computeMobileLayout(): boolean {
  if (isAlwaysMobile()) return true;
  if (innerWidth <= MOBILE_LAYOUT_MAX_WIDTH) return true;
  return matchMedia("(pointer: coarse)").matches && Math.min(screen.width, screen.height) <= MOBILE_LAYOUT_MAX_WIDTH;
}

/** A browser on an iPhone, iPad or iPod. An iPad may call itself a Mac; no Mac has a touch screen. */
export function isAppleTouchWeb(): boolean {
  if (typeof navigator === "undefined") return false;
  if (/iPhone|iPad|iPod/.test(navigator.userAgent)) return true;
  return navigator.platform === "MacIntel" && navigator.maxTouchPoints > 1;
}

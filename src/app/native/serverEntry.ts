import { APP_CONFIG } from "../config.ts";
import { isIOS } from "../platform.ts";
import { HOMESERVER_BASE_URL } from "../session/homeserver.ts";
import { type NetworkScope, patchFetchForServerEntry } from "./patchFetchForServerEntry.ts";

/** The country of the user's App Store account, as the native side tells it before the page starts. */
function readAppStoreCountry(): string {
  const country: unknown = Reflect.get(globalThis, "wyndlarkStoreCountry");
  return typeof country === "string" ? country : "";
}

const appStoreCountry = readAppStoreCountry();

/** Where the homeserver is reached: apps from China's App Store may have an entry of their own. */
const serverEntry =
  APP_CONFIG.chinaEntry && isIOS() && appStoreCountry === "CHN"
    ? APP_CONFIG.chinaEntry.replace(/\/+$/, "")
    : HOMESERVER_BASE_URL;

/** For addresses that leave the page's own requests: to the native side, or as a link. */
export function rewriteToServerEntry(url: string): string {
  const inside = url === HOMESERVER_BASE_URL || url.startsWith(`${HOMESERVER_BASE_URL}/`);
  return inside ? serverEntry + url.slice(HOMESERVER_BASE_URL.length) : url;
}

export function installServerEntry(scope: NetworkScope = globalThis): void {
  if (isIOS()) {
    console.info(`[ServerEntry] App Store country "${appStoreCountry}": connecting through ${serverEntry}`);
  }
  if (serverEntry !== HOMESERVER_BASE_URL) patchFetchForServerEntry(scope, rewriteToServerEntry);
}

import { deviceStorage, type QuietStorage, tabStorage } from "../../app/storage/quietStorage.ts";

/*
 * Links of the app's own scheme that opened the phone app. The system hands over the same link again after
 * a reload, and a single-sign-on return works only once: both are remembered.
 */
const APP_LINKS_THIS_RUN_KEY = "wyndlark.appLinksThisRun";
export const APP_LINKS_OPENED_KEY = "wyndlark.appLinksOpened";
/** Where earlier versions kept a single link. */
const APP_LINK_OPENED_KEY = "wyndlark.appLinkOpened";
const MAX_LINKS = 20;

export function readLinkList(storage: QuietStorage, key: string): string[] {
  try {
    const stored: unknown = JSON.parse(storage.read(key) ?? "[]");
    const links = Array.isArray(stored) ? stored.filter((link): link is string => typeof link === "string") : [];
    if (key !== APP_LINKS_OPENED_KEY) return links;
    const earlier = deviceStorage.read(APP_LINK_OPENED_KEY);
    return earlier && !links.includes(earlier) ? [earlier, ...links] : links;
  } catch {
    return [];
  }
}

/** The list with the link at its end, stored; only the newest links stay. */
export function rememberLink(list: readonly string[], link: string, storage: QuietStorage, key: string): string[] {
  const links = [...list.filter((other) => other !== link), link].slice(-MAX_LINKS);
  storage.writeJSON(key, links);
  return links;
}

function createLinkMemory() {
  let thisRun = readLinkList(tabStorage, APP_LINKS_THIS_RUN_KEY);
  let openedSso = readLinkList(deviceStorage, APP_LINKS_OPENED_KEY);
  return {
    /** Whether to follow this link now; it's remembered either way. */
    accept(link: string, path: string, fromLaunch: boolean): boolean {
      const isSsoReturn = path.startsWith("/sso-callback");
      if (isSsoReturn && openedSso.includes(link)) return false;
      if (fromLaunch && thisRun.includes(link)) return false;
      thisRun = rememberLink(thisRun, link, tabStorage, APP_LINKS_THIS_RUN_KEY);
      if (isSsoReturn) openedSso = rememberLink(openedSso, link, deviceStorage, APP_LINKS_OPENED_KEY);
      return true;
    },
  };
}

export const linkMemory = createLinkMemory();

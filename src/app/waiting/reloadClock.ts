import { tabStorage } from "../storage/quietStorage.ts";

/** The page's own guard against lost scripts (index.html) goes by the same clock: one failure can call on both. */
const RELOADED_AT_KEY = "wyndlark.reloadedForScripts";
const RELOAD_GAP_MS = 30_000;

/** How long a page that loads anew by itself has to wait, so that it never does so in a tight loop. */
export function untilNextReload(): number {
  const sinceReload = Date.now() - Number(tabStorage.read(RELOADED_AT_KEY) ?? 0);
  return sinceReload >= 0 ? Math.max(0, RELOAD_GAP_MS - sinceReload) : 0;
}

/** Answers whether the next page will know of it. */
export const noteReload = (): boolean => tabStorage.write(RELOADED_AT_KEY, String(Date.now()));

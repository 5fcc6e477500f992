import type { MatrixClient } from "matrix-js-sdk";
import { tabStorage } from "../../storage/quietStorage.ts";
import { pause } from "../../waiting/pause.ts";

/** The page's guard against lost scripts (index.html) goes by the same clock: one failure can call on both. */
const RELOADED_AT_KEY = "wyndlark.reloadedForScripts";
const RELOAD_GAP_MS = 30_000;

/** Loads the page anew, where only that can free what is stuck. Never settles, and never reloads in a tight loop. */
export async function startOver(client: MatrixClient): Promise<never> {
  try {
    client.stopClient();
  } catch (error) {
    console.warn("[E2EE] Stopping the client failed:", error);
  }
  const sinceReload = Date.now() - Number(tabStorage.read(RELOADED_AT_KEY) ?? 0);
  if (sinceReload >= 0) await pause(Math.max(0, RELOAD_GAP_MS - sinceReload));
  tabStorage.write(RELOADED_AT_KEY, String(Date.now()));
  location.reload();
  return await new Promise<never>(() => {});
}

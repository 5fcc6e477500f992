import type { MatrixClient } from "matrix-js-sdk";
import { pause } from "../../waiting/pause.ts";
import { noteReload, untilNextReload } from "../../waiting/reloadClock.ts";

/** Loads the page anew, where only that can free what is stuck. Never settles, and never reloads in a tight loop. */
export async function startOver(client: MatrixClient): Promise<never> {
  try {
    client.stopClient();
  } catch (error) {
    console.warn("[E2EE] Stopping the client failed:", error);
  }
  await pause(untilNextReload());
  noteReload();
  location.reload();
  return await new Promise<never>(() => {});
}

import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";

/** The longest time without progress before the user goes on without waiting for the rest. */
export const KEY_RESTORE_STALL_MS = 30_000;

/**
 * Loads the room keys of the backup. When the download stalls, it goes on in the background, and chats fetch the keys
 * that they miss as they are opened.
 */
export async function restoreRoomKeys(crypto: CryptoApi): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stalled = Promise.withResolvers<"stalled">();
  const rearm = () => {
    clearTimeout(timer);
    timer = setTimeout(() => stalled.resolve("stalled"), KEY_RESTORE_STALL_MS);
  };
  rearm();
  try {
    const restore = crypto.restoreKeyBackup({ progressCallback: rearm });
    if ((await Promise.race([restore, stalled.promise])) !== "stalled") return;
    console.warn("[Backup] Bulk key download stalled; chats will fetch keys as opened");
    reportClientError("key-restore-stalled", new Error("Bulk key download stalled"));
    restore.catch((error: unknown) => console.warn("[Backup] The stalled key download failed:", error));
  } finally {
    clearTimeout(timer);
  }
}

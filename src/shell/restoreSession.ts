import { startAtNextTurn } from "../app/client/clientTab.ts";
import { initClient } from "../app/client/startClient.ts";
import { endRevokedSession } from "../app/session/ending/endSession.ts";
import { isRecord } from "../app/values/isRecord.ts";

const RETRY_STEP_MS = 2000;
const RETRY_MAX_MS = 30_000;

interface SavedCredentials {
  homeserver: string;
  userId: string;
  accessToken: string;
  deviceId: string;
}

/** Whether the server no longer knows the access token. A 401 of some proxy on the way isn't that. */
function isUnknownTokenError(error: unknown): boolean {
  if (!isRecord(error)) return false;
  if (error.errcode === "M_UNKNOWN_TOKEN") return true;
  if (isRecord(error.data) && error.data.errcode === "M_UNKNOWN_TOKEN") return true;
  return typeof error.message === "string" && error.message.includes("M_UNKNOWN_TOKEN");
}

/** Starts the client for a saved session, trying again for as long as it takes. Gives the function that cancels. */
export function restoreSession(session: SavedCredentials): () => void {
  let cancelled = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function attempt(count: number): Promise<void> {
    if (cancelled) return;
    try {
      await initClient(session.homeserver, session.userId, session.accessToken, session.deviceId);
    } catch (error) {
      console.error("Failed to restore session:", error);
      if (cancelled) return;
      if (isUnknownTokenError(error)) {
        void endRevokedSession();
        return;
      }
      timer = setTimeout(() => void attempt(count + 1), Math.min(RETRY_STEP_MS * count, RETRY_MAX_MS));
    }
  }

  void attempt(1);
  startAtNextTurn(() => void attempt(1));
  return () => {
    cancelled = true;
    clearTimeout(timer);
  };
}

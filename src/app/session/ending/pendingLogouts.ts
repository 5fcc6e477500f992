import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";

const PENDING_LOGOUTS_KEY = "wyndlark_pending_logouts";
const RETRY_MS = 60_000;

/** A session that ended here while the server still honours its token. */
export interface PendingLogout {
  /** The homeserver's address. */
  base: string;
  token: string;
}

const isPendingLogout = (entry: unknown): entry is PendingLogout =>
  isRecord(entry) && typeof entry.base === "string" && typeof entry.token === "string";

export function readPendingLogouts(): PendingLogout[] {
  const queue = deviceStorage.readJSON(PENDING_LOGOUTS_KEY);
  return Array.isArray(queue) ? queue.filter(isPendingLogout) : [];
}

function writePendingLogouts(queue: PendingLogout[]): void {
  if (queue.length) deviceStorage.writeJSON(PENDING_LOGOUTS_KEY, queue);
  else deviceStorage.remove(PENDING_LOGOUTS_KEY);
}

export function queueLogout(logout: PendingLogout): void {
  writePendingLogouts([...readPendingLogouts(), logout]);
}

export function forgetPendingLogout(token: string): void {
  writePendingLogouts(readPendingLogouts().filter((entry) => entry.token !== token));
}

/** Whether the server no longer honours the token. The request outlives the page. */
export async function revokeToken({ base, token }: PendingLogout): Promise<boolean> {
  try {
    const answer = await fetch(`${base.replace(/\/$/, "")}/_matrix/client/v3/logout`, {
      method: "POST",
      headers: { Authorization: `Bearer ${token}`, "Content-Type": "application/json" },
      body: "{}",
      keepalive: true,
    });
    return answer.ok || answer.status === 401;
  } catch {
    return false;
  }
}

let retryTimer: ReturnType<typeof setInterval> | undefined;

async function retryAll(): Promise<void> {
  for (const logout of readPendingLogouts()) {
    if (await revokeToken(logout)) forgetPendingLogout(logout.token);
  }
  if (readPendingLogouts().length || retryTimer === undefined) return;
  clearInterval(retryTimer);
  retryTimer = undefined;
  window.removeEventListener("online", retryAll);
}

/** Pays the log-outs still owed: now, every minute, and as soon as the device is online again. */
export function retryPendingLogouts(): void {
  if (!readPendingLogouts().length) return;
  if (retryTimer === undefined) {
    retryTimer = setInterval(() => void retryAll(), RETRY_MS);
    window.addEventListener("online", retryAll);
  }
  void retryAll();
}

import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";
import { useSessionStore } from "../sessionStore.ts";

const PENDING_ADD_KEY = "wyndlark.pendingAdd";
const PENDING_CHAT_KEY = "wyndlark.pendingChat";
const PENDING_LINK_MAX_AGE_MS = 24 * 60 * 60 * 1000;

/*
 * Where a visitor wanted to go who had to sign in first. While a session ends, the page still stands at the address
 * of the leaving user, who must not send the next one there.
 */
function remember(key: string, link: Record<string, string>): void {
  if (useSessionStore.getState().endingSession) return;
  deviceStorage.writeJSON(key, { ...link, at: Date.now() });
}

function take(key: string, field: string): string | undefined {
  const saved = deviceStorage.readJSON(key);
  deviceStorage.remove(key);
  if (!isRecord(saved) || typeof saved.at !== "number") return undefined;
  const target = saved[field];
  return typeof target === "string" && Date.now() - saved.at < PENDING_LINK_MAX_AGE_MS ? target : undefined;
}

/** The local part of a link that adds a contact. */
export const rememberPendingAdd = (localpart: string): void => remember(PENDING_ADD_KEY, { localpart });
export const takePendingAdd = (): string | undefined => take(PENDING_ADD_KEY, "localpart");

export const rememberPendingChat = (roomId: string): void => remember(PENDING_CHAT_KEY, { roomId });
export const takePendingChat = (): string | undefined => take(PENDING_CHAT_KEY, "roomId");

export function forgetPendingLinks(): void {
  deviceStorage.remove(PENDING_ADD_KEY, PENDING_CHAT_KEY);
}

import { getClient } from "../../client/clientState.ts";
import { isNativeApp } from "../../platform.ts";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";
import type { SsoProvider } from "../signIn/accountMemory.ts";
import { readAuthDemand } from "./authDemand.ts";

const DELETE_CONFIRMATION_KEY = "wyndlark.deleteConfirmation";
const DELETE_CONFIRMATION_MAX_AGE_MS = 30 * 60 * 1000;

/** An account deletion that its provider confirms on a page of its own. */
export interface DeleteConfirmation {
  /** The server's authentication session that the provider's confirmation completes. */
  session: string;
  /** "either": the user knows that there is a provider, but not the app which one. */
  provider: SsoProvider | "either";
}

export function saveDeleteConfirmation(userId: string, { session, provider }: DeleteConfirmation): void {
  deviceStorage.writeJSON(DELETE_CONFIRMATION_KEY, { userId, at: Date.now(), session, provider });
}

export function readDeleteConfirmation(userId: string): DeleteConfirmation | undefined {
  const saved = deviceStorage.readJSON(DELETE_CONFIRMATION_KEY);
  if (!isRecord(saved) || saved.userId !== userId || typeof saved.session !== "string") return undefined;
  if (typeof saved.at !== "number" || Date.now() - saved.at >= DELETE_CONFIRMATION_MAX_AGE_MS) return undefined;
  const provider = saved.provider === "google" || saved.provider === "apple" ? saved.provider : "either";
  return { session: saved.session, provider };
}

export function clearDeleteConfirmation(): void {
  deviceStorage.remove(DELETE_CONFIRMATION_KEY);
}

/**
 * Opens the homeserver's page on which the provider confirms who the user is. Call it within the click, even while
 * the session is still being asked for: browsers block a window that opens later.
 */
export async function openSsoFallback(session: string | Promise<string | undefined>): Promise<void> {
  const client = getClient();
  if (!client) return;
  const path = "/_matrix/client/v3/auth/m.login.sso/fallback/web?session=";
  const addressOf = (id: string) => `${client.getHomeserverUrl()}${path}${encodeURIComponent(id)}`;
  if (typeof session === "string") {
    window.open(addressOf(session), isNativeApp() ? "_system" : "_blank", "noopener");
    return;
  }
  const page = isNativeApp() ? null : window.open("", "_blank");
  const id = await session.catch(() => undefined);
  if (!id) page?.close();
  else if (!page) window.open(addressOf(id), isNativeApp() ? "_system" : "_blank");
  else {
    page.opener = null;
    page.location.replace(addressOf(id));
  }
}

/** The session that a refused request waits with, from which the next try goes on. */
export function uiaSessionOf(error: unknown): string | undefined {
  return readAuthDemand(error)?.session;
}

export function isWrongPasswordError(error: unknown): boolean {
  return readAuthDemand(error)?.errcode === "M_FORBIDDEN";
}

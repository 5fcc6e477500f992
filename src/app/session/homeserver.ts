/*
 * Turns the configured default homeserver into one normal address and tells whether another
 * address means the same server.
 */
import { APP_CONFIG } from "../config.ts";

function normalBase(address: string): string {
  return new URL(address).href.replace(/\/+$/, "");
}

function configuredBase(): string {
  const entry = APP_CONFIG.homeserverList[APP_CONFIG.defaultHomeserver] ?? "";
  return normalBase(entry.includes("://") ? entry : `https://${entry}`);
}

/** The one homeserver that the app talks to, without a trailing slash. */
export const HOMESERVER_BASE_URL = configuredBase();

export function isConfiguredHomeserver(value: unknown): boolean {
  if (typeof value !== "string") return false;
  try {
    return normalBase(value) === HOMESERVER_BASE_URL;
  } catch {
    return false;
  }
}

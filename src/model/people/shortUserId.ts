import { getClient } from "../../app/client/clientState.ts";
import { APP_CONFIG } from "../../app/config.ts";

export const serverOf = (userId: string): string | undefined => userId.split(":", 2)[1];

export function localPartOf(userId: string): string {
  return userId.replace(/^@/, "").split(":")[0] || userId;
}

/** People of the user's own server are written without its name. */
export function shortUserId(userId: string): string {
  const server = serverOf(userId);
  const ownServer = serverOf(getClient()?.getUserId() ?? `:${APP_CONFIG.serverName}`);
  return server === undefined || server === ownServer ? `@${localPartOf(userId)}` : userId;
}

export function displayNameOrShortId(displayName: string | null | undefined, userId: string): string {
  return displayName && displayName !== userId ? displayName : shortUserId(userId);
}

/** An ID that the server made up says nothing to a reader, so views don't show it. */
export function isGeneratedUserId(userId: string): boolean {
  return /^@(?:u|agent)-[a-z\d]{10}:/.test(userId);
}

/** What to call somebody: without a display name of their own, the part of their ID before the server. */
export function displayNameOrLocalpart(userId: string, displayName?: string | null): string {
  return displayName && displayName !== userId ? displayName : localPartOf(userId);
}

import { APP_CONFIG } from "../config.ts";
import { isNativeApp } from "../platform.ts";
import { parseUrl, PERMALINK_HOST } from "./parseUrl.ts";

/** Links of this scheme open the phone app. */
export const APP_URL_SCHEME = "wyndlark";

/** What a link that somebody typed or pasted leads to. */
interface LinkTarget {
  kind: "user" | "room";
  id: string;
}

export const USER_ID = /^@[^:\s]+:\S+$/;
/** Newer rooms have IDs without a server part. */
const ROOM_ID = /^![^:\s]+(:\S+)?$/;
const LOCALPART = /^[a-z0-9._=\-/]+$/;

function decode(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}

function roomTarget(id: string | undefined): LinkTarget | undefined {
  return id !== undefined && ROOM_ID.test(id) ? { kind: "room", id } : undefined;
}

function isOwnHost(host: string): boolean {
  return host === parseUrl(APP_CONFIG.webAppUrl)?.host || host === location.host;
}

/** The in-app path that a link of the app's own scheme opens. */
export function deepLinkPath(link: string): string | undefined {
  const url = parseUrl(link);
  if (url?.protocol !== `${APP_URL_SCHEME}:`) return undefined;
  const path = `/${url.host}${url.pathname}`.replace(/\/{2,}/g, "/");
  return (path.length > 1 ? path.replace(/\/$/, "") : path) + url.search;
}

/** Where a provider sends the user back to. */
function ssoCallbackUrl(): string {
  return isNativeApp() ? `${APP_URL_SCHEME}://sso-callback` : `${location.origin}/sso-callback`;
}

export function ssoRedirectUrl(homeserver: string, provider: string): string {
  const back = encodeURIComponent(ssoCallbackUrl());
  return `${homeserver}/_matrix/client/r0/login/sso/redirect/oidc-${provider}?redirectUrl=${back}`;
}

export function signupPageUrl(homeserver: string, inviteToken: string, provider: string): string {
  const query = `token=${encodeURIComponent(inviteToken)}&redirectUrl=${encodeURIComponent(ssoCallbackUrl())}`;
  return `${homeserver}/_synapse/client/wyndlark/signup/v1/${provider}?${query}`;
}

function parseMatrixPermalink(link: string): LinkTarget | undefined {
  const url = parseUrl(link);
  if (url?.hostname !== PERMALINK_HOST) return undefined;
  const [target = ""] = url.hash.replace(/^#\/?/, "").split(/[?/]/, 1);
  const id = decode(target);
  return id !== undefined && USER_ID.test(id) ? { kind: "user", id } : roomTarget(id);
}

/** A Matrix permalink, or the app's own link to a chat. */
export function parseChatLink(link: string): LinkTarget | undefined {
  const permalink = parseMatrixPermalink(link);
  if (permalink) return permalink;
  const url = parseUrl(link);
  if (!url || !isOwnHost(url.host.toLowerCase())) return undefined;
  const segment = /^\/chats\/([^/]+)\/?$/.exec(url.pathname)?.[1];
  return segment ? roomTarget(decode(segment)) : undefined;
}

/** The phone app's own address means nothing to anybody else. */
function shareLinkBase(): string {
  return isNativeApp() ? APP_CONFIG.webAppUrl : location.origin;
}

export function addContactLink(userId: string): string {
  const [localpart] = userId.replace(/^@/, "").split(":", 1);
  return `${shareLinkBase()}/add/${localpart}`;
}

export function chatShareLink(roomId: string): string {
  return `${shareLinkBase()}/chats/${encodeURIComponent(roomId)}`;
}

/** With its port, where it has one. */
export function ownServerName(ownUserId: string): string {
  return /:(.+)/.exec(ownUserId)?.[1] ?? APP_CONFIG.serverName;
}

export function userIdFromLocalpart(localpart: string, serverName: string): string | undefined {
  const lowered = localpart.toLowerCase();
  return LOCALPART.test(lowered) ? `@${lowered}:${serverName}` : undefined;
}

/** Reads a link made by `addContactLink`, with or without its scheme. */
export function parseAddLink(text: string, serverName: string): string | undefined {
  const match = /^(?:https?:\/\/)?([^/\s]+)\/add\/([^/?#\s]+)\/?$/i.exec(text.trim());
  if (!match) return undefined;
  const [, host = "", localpart = ""] = match;
  return isOwnHost(host.toLowerCase()) ? userIdFromLocalpart(localpart, serverName) : undefined;
}

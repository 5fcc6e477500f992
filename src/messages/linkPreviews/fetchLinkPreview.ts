import { getClient } from "../../app/client/clientState.ts";
import { parseUrl } from "../../app/links/links.ts";
import { nativeHttp } from "../../app/native/nativeHttp.ts";
import { IS_NATIVE_APP } from "../../app/platform.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { buildLinkPreview, type LinkPreview, trimmedText } from "./linkPreview.ts";

/** A phone has another way to try, and doesn't wait as long. */
const SERVER_LIMIT_MS = IS_NATIVE_APP ? 8000 : 60_000;
const PAGE_LIMIT_MS = 10_000;
const LOCAL_SUFFIX = /\.(?:local|localhost|lan|home|internal|arpa)$/;

/** Asks the homeserver, and on a phone then the page itself. A failure is a link without a card, nothing more. */
export async function fetchLinkPreview(url: string): Promise<LinkPreview | undefined> {
  const fromServer = await fetchServerLinkPreview(url).catch(() => undefined);
  if (fromServer || !IS_NATIVE_APP || !isPublicHttpsUrl(url)) return fromServer;
  return fetchPageLinkPreview(url).catch(() => undefined);
}

/** Anybody can post a link: the phone must not be sent to the devices of the network that it is in. */
export function isPublicHttpsUrl(url: string): boolean {
  const parsed = parseUrl(url);
  if (parsed?.protocol !== "https:") return false;
  const host = parsed.hostname.split(".").filter(Boolean).join(".");
  return host.includes(".") && !/^[\d.]+$/.test(host) && !host.startsWith("[") && !LOCAL_SUFFIX.test(host);
}

async function fetchServerLinkPreview(url: string): Promise<LinkPreview | undefined> {
  const client = getClient();
  const token = client?.getAccessToken();
  if (!client || !token) return undefined;
  const response = await fetch(`${client.baseUrl}/_matrix/client/v1/media/preview_url?url=${encodeURIComponent(url)}`, {
    headers: { Authorization: `Bearer ${token}` },
    signal: AbortSignal.timeout(SERVER_LIMIT_MS),
  });
  const tags: unknown = response.ok ? await response.json() : undefined;
  if (!isRecord(tags)) return undefined;
  const image = trimmedText(tags["og:image"]);
  return buildLinkPreview(url, (key) => trimmedText(tags[key]), image?.startsWith("mxc://") ? image : undefined);
}

async function fetchPageLinkPreview(url: string): Promise<LinkPreview | undefined> {
  const { status, data } = await nativeHttp.get({
    url,
    headers: { "User-Agent": navigator.userAgent, "Accept-Language": "zh-CN, zh;q=0.9, en;q=0.8, *;q=0.5" },
    responseType: "text",
    connectTimeout: PAGE_LIMIT_MS,
    readTimeout: PAGE_LIMIT_MS,
  });
  if (status < 200 || status > 299 || typeof data !== "string") return undefined;
  const page = new DOMParser().parseFromString(data, "text/html");
  const meta = (key: string) =>
    trimmedText(page.querySelector(`meta[property="${key}"], meta[name="${key}"]`)?.getAttribute("content"));
  const fallbacks: Record<string, string | undefined> = {
    "og:title": trimmedText(page.title),
    "og:description": meta("description"),
  };
  const named = meta("og:image");
  const image = named && parseUrl(named, url)?.href;
  return buildLinkPreview(
    url,
    (key) => meta(key) ?? fallbacks[key],
    image && isPublicHttpsUrl(image) ? image : undefined,
  );
}

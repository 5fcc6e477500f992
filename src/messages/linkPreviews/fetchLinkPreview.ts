import { ClientPrefix, Method } from "matrix-js-sdk";
import { requireClient } from "../../app/client/requireClient.ts";
import { readRefusal } from "../../app/errors/readRefusal.ts";
import { parseUrl } from "../../app/links/links.ts";
import { nativeHttp } from "../../app/native/nativeHttp.ts";
import { IS_NATIVE_APP } from "../../app/platform.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { buildLinkPreview, type LinkPreview, trimmedText } from "./linkPreview.ts";

/** A phone has another way to try, and doesn't wait as long. */
const SERVER_LIMIT_MS = IS_NATIVE_APP ? 8000 : 60_000;
const PAGE_LIMIT_MS = 10_000;
const LOCAL_SUFFIX = /\.(?:local|localhost|lan|home|internal|arpa)$/;

/** Asks the homeserver, and on a phone then the page itself. Fails when no homeserver answers. */
export async function fetchLinkPreview(url: string): Promise<LinkPreview | undefined> {
  const readPage = async () =>
    IS_NATIVE_APP && isPublicHttpsUrl(url) ? fetchPageLinkPreview(url).catch(() => undefined) : undefined;
  try {
    return (await fetchServerLinkPreview(url)) ?? (await readPage());
  } catch (error) {
    const fromPage = await readPage();
    if (fromPage) return fromPage;
    throw error;
  }
}

/** Anybody can post a link: the phone must not be sent to the devices of the network that it is in. */
export function isPublicHttpsUrl(url: string): boolean {
  const parsed = parseUrl(url);
  if (parsed?.protocol !== "https:") return false;
  const host = parsed.hostname.split(".").filter(Boolean).join(".");
  return host.includes(".") && !/^[\d.]+$/.test(host) && !host.startsWith("[") && !LOCAL_SUFFIX.test(host);
}

/** Nothing when the homeserver refuses, or can't have the page. */
async function fetchServerLinkPreview(url: string): Promise<LinkPreview | undefined> {
  const client = requireClient();
  const request = client.http.authedRequest<unknown>(Method.Get, "/media/preview_url", { url }, undefined, {
    prefix: ClientPrefix.V1,
    localTimeoutMs: SERVER_LIMIT_MS,
  });
  const tags = await request.catch((error: unknown) => {
    const { errcode, status } = readRefusal(error);
    if (!errcode || status === 429) throw error;
  });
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

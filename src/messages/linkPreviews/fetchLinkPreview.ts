import { ClientPrefix, Method } from "matrix-js-sdk";
import { requireClient } from "../../app/client/requireClient.ts";
import { readRefusal } from "../../app/errors/readRefusal.ts";
import { parseUrl } from "../../app/links/parseUrl.ts";
import { inertBlob } from "../../app/media/cache/inertBlob.ts";
import { nativeHttp } from "../../app/native/nativeHttp.ts";
import { IS_NATIVE_APP } from "../../app/platform.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { buildLinkPreview, type LinkPreview, trimmedText } from "./linkPreview.ts";

/** Other links wait meanwhile. A phone has another way to try, and gives up sooner. */
const SERVER_LIMIT_MS = IS_NATIVE_APP ? 8000 : 15_000;
const PAGE_LIMITS = { connectTimeout: 10_000, readTimeout: 10_000 };
const LOCAL_SUFFIX = /\.(?:local|localhost|lan|home|internal|arpa)$/;

/** What is known of a link that had no answer in time: the page was slow, or the line gone. */
export const TOO_LATE = false;

/** Asks the homeserver, and on a phone then the page itself. Fails when no homeserver answers. */
export async function fetchLinkPreview(url: string): Promise<LinkPreview | typeof TOO_LATE | undefined> {
  const readPage = async () =>
    IS_NATIVE_APP && isPublicHttpsUrl(url) ? fetchPageLinkPreview(url).catch(() => undefined) : undefined;
  try {
    const fromServer = await fetchServerLinkPreview(url);
    return fromServer || ((await readPage()) ?? fromServer);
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
async function fetchServerLinkPreview(url: string): Promise<LinkPreview | typeof TOO_LATE | undefined> {
  const client = requireClient();
  const limit = AbortSignal.timeout(SERVER_LIMIT_MS);
  const request = client.http.authedRequest<unknown>(Method.Get, "/media/preview_url", { url }, undefined, {
    prefix: ClientPrefix.V1,
    abortSignal: limit,
  });
  const tags = await request.catch((error: unknown) => {
    if (limit.aborted) return TOO_LATE;
    const { errcode, status } = readRefusal(error);
    if (!errcode || status === 429) throw error;
    return undefined;
  });
  if (tags === TOO_LATE) return TOO_LATE;
  if (!isRecord(tags)) return undefined;
  const image = trimmedText(tags["og:image"]);
  return buildLinkPreview(url, (key) => trimmedText(tags[key]), image?.startsWith("mxc://") ? image : undefined);
}

/**
 * The picture that a page names, as the address of its bytes; null when there is none. An image element that fetched it by
 * itself would also take a drawing, which can stop the app before it is even shown.
 */
export const pagePictureOf = (url: string) => ({
  queryKey: ["pagePicture", url],
  async queryFn(): Promise<string | null> {
    const { status, data } = await nativeHttp.get({ url, responseType: "blob", ...PAGE_LIMITS });
    if (status < 200 || status > 299 || typeof data !== "string") return null;
    const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
    return URL.createObjectURL(inertBlob(new Blob([bytes])));
  },
});

async function fetchPageLinkPreview(url: string): Promise<LinkPreview | undefined> {
  const { status, data } = await nativeHttp.get({
    url,
    headers: { "User-Agent": navigator.userAgent, "Accept-Language": "zh-CN, zh;q=0.9, en;q=0.8, *;q=0.5" },
    responseType: "text",
    ...PAGE_LIMITS,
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

import { fetchConfig } from "./accessToken.ts";
import { BufferedMedia } from "./bufferedMedia.ts";

/** A larger file is handed on as the server sends it: buffered, it could cost the worker its life. */
const MAX_BUFFERED_BYTES = 256 * 1024 * 1024;

/** The file asked for last. A player asks for many parts of it, and one download serves them all. */
let current: BufferedMedia | undefined;
/** Downloads that have begun and whose answer isn't there yet. */
const opening = new Map<string, Promise<unknown>>();

/** Answers a request for a part of a media file; nothing when its form isn't a plain range. */
export async function respondToRange(url: string, header: string, token?: string): Promise<Response | undefined> {
  const range = readRange(header);
  if (!range) return undefined;
  const media = await bufferedMedia(url, token);
  if (media instanceof Response) return media;

  const end = Math.min(range.end, media.total - 1);
  if (range.start > end) {
    return new Response(null, { status: 416, headers: { "Content-Range": `bytes */${media.total}` } });
  }
  return media.respond(range.start, end);
}

/** Reads "bytes=<first>-" with or without a last byte. */
function readRange(header: string): { start: number; end: number } | undefined {
  const match = /^bytes=(\d+)-(\d*)$/.exec(header);
  return match ? { start: Number(match[1]), end: match[2] ? Number(match[2]) : Infinity } : undefined;
}

/** The download that holds this file, begun if need be; or the server's answer where that can't be buffered. */
async function bufferedMedia(url: string, token?: string): Promise<BufferedMedia | Response> {
  while (opening.has(url)) await opening.get(url);
  if (current?.url === url && !current.failed) return current;
  const download = openDownload(url, token);
  opening.set(
    url,
    download.catch(() => {}),
  );
  try {
    return await download;
  } finally {
    opening.delete(url);
  }
}

async function openDownload(url: string, token?: string): Promise<BufferedMedia | Response> {
  const aborter = new AbortController();
  const response = await fetch(url, { ...fetchConfig(token), signal: aborter.signal });
  const total = Number(response.headers.get("content-length"));
  const { body } = response;
  if (!response.ok || !body || !(total > 0 && total <= MAX_BUFFERED_BYTES)) return response;
  current?.abort();
  const type = response.headers.get("content-type") ?? "video/mp4";
  current = new BufferedMedia({ url, total, type, body, abort: () => aborter.abort() });
  return current;
}

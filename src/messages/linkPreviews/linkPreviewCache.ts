import { getClient } from "../../app/client/clientState.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { fetchLinkPreview } from "./fetchLinkPreview.ts";
import { type LinkPreview, trimmedText } from "./linkPreview.ts";

interface LinkPreviewCacheEntry {
  /** Absent for a link that has none. */
  preview?: LinkPreview;
  /** When it was fetched. */
  timestamp: number;
}

const PREVIEW_HIT_TTL_MS = 7 * 24 * 3_600_000;
const PREVIEW_MISS_TTL_MS = 3_600_000;
const LINK_CARDS_MAX = 300;
const SAVE_DELAY_MS = 2000;

interface Cache {
  userId: string | null | undefined;
  entries: Map<string, LinkPreviewCacheEntry>;
  underWay: Map<string, Promise<LinkPreviewCacheEntry>>;
  savePending: boolean;
}

let current: Cache | undefined;

export function cachedLinkPreview(url: string): LinkPreviewCacheEntry | undefined {
  const entry = cacheOfUser().entries.get(url);
  return entry && isCurrent(entry) ? entry : undefined;
}

/** From the cache, else fetched, once for all messages with that link. */
export async function loadLinkPreview(url: string): Promise<LinkPreviewCacheEntry> {
  const cache = cacheOfUser();
  const known = cachedLinkPreview(url) ?? cache.underWay.get(url);
  if (known) return known;
  const fetching = fetchLinkPreview(url).then((preview) => {
    const entry = { preview, timestamp: Date.now() };
    cache.underWay.delete(url);
    cache.entries.set(url, entry);
    if (preview) scheduleSave(cache);
    return entry;
  });
  cache.underWay.set(url, fetching);
  return fetching;
}

function isCurrent({ preview, timestamp }: LinkPreviewCacheEntry): boolean {
  return Date.now() - timestamp < (preview ? PREVIEW_HIT_TTL_MS : PREVIEW_MISS_TTL_MS);
}

function cacheOfUser(): Cache {
  const userId = getClient()?.getUserId();
  if (!current || current.userId !== userId) {
    current = {
      userId,
      entries: readKeptCards(readKeptData("linkCards", userId)),
      underWay: new Map(),
      savePending: false,
    };
  }
  return current;
}

function scheduleSave(cache: Cache): void {
  if (cache.savePending) return;
  cache.savePending = true;
  setTimeout(() => {
    cache.savePending = false;
    const newest = [...cache.entries]
      .filter(([, entry]) => entry.preview && isCurrent(entry))
      .toSorted(([, one], [, other]) => other.timestamp - one.timestamp);
    writeKeptData("linkCards", cache.userId, Object.fromEntries(newest.slice(0, LINK_CARDS_MAX)));
  }, SAVE_DELAY_MS);
}

function readKeptCards(kept: unknown): Cache["entries"] {
  const entries: Cache["entries"] = new Map();
  for (const [url, entry] of Object.entries(isRecord(kept) ? kept : {})) {
    if (!isRecord(entry) || !isRecord(entry.preview) || typeof entry.timestamp !== "number") continue;
    const [title, description, image, siteName] = [
      entry.preview.title,
      entry.preview.description,
      entry.preview.image,
      entry.preview.siteName,
    ].map(trimmedText);
    entries.set(url, { preview: { url, title, description, image, siteName }, timestamp: entry.timestamp });
  }
  return entries;
}

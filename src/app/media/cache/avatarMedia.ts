import { getClient } from "../../client/clientState.ts";
import { inertBlob } from "./inertBlob.ts";
import { readKeptMediaSoon, storeMediaBytes } from "./keptMedia.ts";

/** Thumbnails come in three sizes only, so that every view of a person shares them. */
const AVATAR_SIZE_BUCKETS = [96, 192, 384] as const;
const AVATAR_CACHE_LIMIT = 500;

type AvatarBucket = (typeof AVATAR_SIZE_BUCKETS)[number];

/** Object URLs of thumbnails, the oldest first. */
const avatarUrlCache = new Map<string, string>();
/** The picture last shown for a person, the least recently shown first. It stays on screen while a new one loads. */
const lastAvatarUrlByPerson = new Map<string, string>();
const avatarFetchesInFlight = new Map<string, Promise<string>>();
let avatarCacheGeneration = 0;

/** Sharp on a screen of twice the density. */
export function avatarSizeBucket(size: number): AvatarBucket {
  return AVATAR_SIZE_BUCKETS.find((bucket) => bucket >= 2 * size) ?? 384;
}

export const avatarCacheKey = (mxc: string, bucket: AvatarBucket): string => `${mxc}@${bucket}`;

/** The cached thumbnail, or the same picture in another size until that one is fetched. */
export function lookupAvatarUrl(mxc: string, bucket: AvatarBucket): { url: string; exact: boolean } | undefined {
  const exact = avatarUrlCache.get(avatarCacheKey(mxc, bucket));
  if (exact) return { url: exact, exact: true };
  for (const other of AVATAR_SIZE_BUCKETS) {
    const url = avatarUrlCache.get(avatarCacheKey(mxc, other));
    if (url) return { url, exact: false };
  }
  return undefined;
}

export const lastAvatarUrl = (person: string): string | undefined => lastAvatarUrlByPerson.get(person);

export function rememberLastAvatarUrl(person: string, url: string | undefined): void {
  lastAvatarUrlByPerson.delete(person);
  if (url) setWithin(lastAvatarUrlByPerson, person, url);
}

/** One fetch serves everybody who asks for the same thumbnail meanwhile. */
export function fetchAvatarUrl(mxc: string, bucket: AvatarBucket): Promise<string> {
  const key = avatarCacheKey(mxc, bucket);
  const running = avatarFetchesInFlight.get(key);
  if (running) return running;

  const generation = avatarCacheGeneration;
  const fetching = fetchAvatarThumbnail(mxc, bucket)
    .then((thumbnail) => {
      const url = URL.createObjectURL(inertBlob(thumbnail));
      if (generation === avatarCacheGeneration) setWithin(avatarUrlCache, key, url);
      return url;
    })
    .finally(() => {
      if (avatarFetchesInFlight.get(key) === fetching) avatarFetchesInFlight.delete(key);
    });
  avatarFetchesInFlight.set(key, fetching);
  return fetching;
}

async function fetchAvatarThumbnail(mxc: string, bucket: AvatarBucket): Promise<Blob> {
  const key = `thumbnail:${avatarCacheKey(mxc, bucket)}`;
  const kept = await readKeptMediaSoon(key);
  if (kept) return new Blob([kept.data], { type: kept.type });

  const client = getClient();
  if (!client) throw new Error("No Matrix client");
  const url = client.mxcUrlToHttp(mxc, bucket, bucket, "crop", false, true, true);
  if (!url) throw new Error("Failed to convert MXC URL to HTTP");
  const token = client.getAccessToken();
  if (!token) throw new Error("No access token available");

  const response = await fetch(url, { headers: { Authorization: `Bearer ${token}` } });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const thumbnail = await response.blob();
  void thumbnail.arrayBuffer().then((bytes) => storeMediaBytes(key, bytes, thumbnail.type));
  return thumbnail;
}

/** At sign-out. A fetch still under way enters no cache any more. */
export function clearAvatarCaches(): void {
  for (const url of avatarUrlCache.values()) URL.revokeObjectURL(url);
  avatarUrlCache.clear();
  lastAvatarUrlByPerson.clear();
  avatarFetchesInFlight.clear();
  avatarCacheGeneration += 1;
}

/** An entry that falls out may still be on screen: its URL stays valid. */
function setWithin(cache: Map<string, string>, key: string, url: string): void {
  cache.set(key, url);
  const [oldest] = cache.keys();
  if (cache.size > AVATAR_CACHE_LIMIT && oldest !== undefined) cache.delete(oldest);
}

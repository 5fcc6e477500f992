import { inertBlob } from "./inertBlob.ts";
import { forgetMediaDownloads } from "./mediaDownloads.ts";

const MEDIA_MEMORY_MAX_BYTES = 200 * 1024 * 1024;
const MEDIA_MEMORY_ITEM_MAX_BYTES = 50 * 1024 * 1024;

interface MediaCacheEntry {
  url: string;
  size: number;
  /** How many views show the URL now. */
  uses: number;
}

/** Object URLs of downloaded media, the least recently used first. */
const entries = new Map<string, MediaCacheEntry>();
let bytes = 0;
let generation = 0;

/** Rises when the cache is emptied: what began before that no longer belongs in it. */
export const memoryMediaGeneration = (): number => generation;

/** Answers whether the cache holds the key afterwards. */
export function keepMediaInMemory(key: string, blob: Blob): boolean {
  if (blob.size > MEDIA_MEMORY_ITEM_MAX_BYTES) return false;
  if (!entries.has(key)) {
    entries.set(key, { url: URL.createObjectURL(inertBlob(blob)), size: blob.size, uses: 0 });
    bytes += blob.size;
    trim();
  }
  return entries.has(key);
}

export function peekMemoryMedia(key: string): string | undefined {
  return entries.get(key)?.url;
}

/** Holds the entry for a view, until that view gives the same URL to `releaseMemoryMedia`. */
export function takeMemoryMedia(key: string): string | undefined {
  const entry = entries.get(key);
  if (!entry) return undefined;
  entry.uses += 1;
  entries.delete(key);
  entries.set(key, entry);
  return entry.url;
}

/** The key may hold newer media by now: only the URL tells whose hold ends. */
export function releaseMemoryMedia(key: string, url: string): void {
  const entry = entries.get(key);
  if (entry?.url === url) entry.uses = Math.max(0, entry.uses - 1);
  trim();
}

/** For media that proved unusable, whoever shows it. */
export function dropMemoryMedia(key: string): void {
  const entry = entries.get(key);
  if (!entry) return;
  URL.revokeObjectURL(entry.url);
  entries.delete(key);
  bytes -= entry.size;
}

export function clearMemoryMedia(): void {
  for (const key of entries.keys()) dropMemoryMedia(key);
  generation += 1;
  forgetMediaDownloads();
}

function trim(): void {
  for (const [key, { uses }] of entries) {
    if (bytes <= MEDIA_MEMORY_MAX_BYTES) return;
    if (uses === 0) dropMemoryMedia(key);
  }
}

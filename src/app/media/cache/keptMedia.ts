import { CREDENTIAL_KEYS } from "../../session/credentials.ts";
import { dropDatabase, openDatabase, requestResult, transactionDone } from "../../storage/openDatabase.ts";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";

const MEDIA_DB_NAME = "wyndlark-media";
/** The bytes as they were downloaded, for encrypted media the ciphertext. */
const MEDIA_BYTES_STORE = "bytes";
/** Size and time of last use, so that trimming reads no bytes. */
const MEDIA_INFO_STORE = "info";
const STORES = [MEDIA_BYTES_STORE, MEDIA_INFO_STORE];

const MEDIA_DISK_MAX_BYTES = 300 * 1024 * 1024;
export const MEDIA_DISK_ITEM_MAX_BYTES = 25 * 1024 * 1024;
const MEDIA_READ_SOON_MS = 2000;
const MEDIA_READ_LATE_MS = 30_000;

export interface KeptMedia {
  data: ArrayBuffer;
  type: string;
}

interface MediaInfo {
  size: number;
  usedAt: number;
}

let opened: Promise<IDBDatabase> | undefined;
/** Rises when the store is emptied: a write that began before that is dropped. */
let generation = 0;

function openMediaDb(): Promise<IDBDatabase> {
  if (opened) return opened;
  const opening = openDatabase(MEDIA_DB_NAME, 1, (database) => {
    for (const store of STORES) database.createObjectStore(store);
  });
  const forget = () => {
    if (opened === opening) opened = undefined;
  };
  opened = opening;
  opening.then((database) => {
    database.addEventListener("close", forget);
    database.onversionchange = () => {
      database.close();
      forget();
    };
  }, forget);
  return opening;
}

async function change(run: (bytes: IDBObjectStore, info: IDBObjectStore) => Promise<void> | void): Promise<void> {
  const transaction = (await openMediaDb()).transaction(STORES, "readwrite");
  const done = transactionDone(transaction);
  await Promise.all([run(transaction.objectStore(MEDIA_BYTES_STORE), transaction.objectStore(MEDIA_INFO_STORE)), done]);
}

function readMedia(value: unknown): KeptMedia | null {
  if (!isRecord(value) || !(value.data instanceof ArrayBuffer)) return null;
  return { data: value.data, type: typeof value.type === "string" ? value.type : "" };
}

const isInfo = (value: unknown): value is MediaInfo =>
  isRecord(value) && typeof value.size === "number" && typeof value.usedAt === "number";

async function readStoredMedia(key: string): Promise<KeptMedia | null> {
  let media: KeptMedia | null = null;
  try {
    await change(async (bytes, info) => {
      media = readMedia(await requestResult(bytes.get(key)));
      const used: unknown = media && (await requestResult(info.get(key)));
      if (isInfo(used)) info.put({ ...used, usedAt: Date.now() }, key);
    });
  } catch (error) {
    console.warn("[MediaStore] Failed to read:", error);
  }
  return media;
}

/** The result, or null when it takes too long. */
function orNullAfter<Result>(promise: Promise<Result>, milliseconds: number): Promise<Result | null> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(null), milliseconds);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** A slow database counts as an empty one after two seconds. */
export function readKeptMediaSoon(key: string): Promise<KeptMedia | null> {
  return orNullAfter(readStoredMedia(key), MEDIA_READ_SOON_MS);
}

/** One read, answered twice: in time to try the network instead, and late enough to stand in where that fails. */
export function readKeptMedia(key: string): { soon: Promise<KeptMedia | null>; late: Promise<KeptMedia | null> } {
  const read = readStoredMedia(key);
  return { soon: orNullAfter(read, MEDIA_READ_SOON_MS), late: orNullAfter(read, MEDIA_READ_LATE_MS) };
}

/** Nobody waits for this, and nobody hears of a failure: the media is only fetched again. */
export async function storeMediaBytes(key: string, data: ArrayBuffer, type: string): Promise<void> {
  if (data.byteLength > MEDIA_DISK_ITEM_MAX_BYTES) return;
  const begunIn = generation;
  try {
    await openMediaDb();
    if (generation !== begunIn || !deviceStorage.read(CREDENTIAL_KEYS.accessToken)) return;
    await change((bytes, info) => {
      bytes.put({ data, type }, key);
      info.put({ size: data.byteLength, usedAt: Date.now() }, key);
    });
    await trimMediaStore();
  } catch (error) {
    console.warn("[MediaStore] Failed to store:", error);
  }
}

/** Deletes what was not used for the longest time until the rest fits. */
export async function trimMediaStore(limit = MEDIA_DISK_MAX_BYTES): Promise<void> {
  await change(async (bytes, info) => {
    const [keys, infos] = await Promise.all([requestResult(info.getAllKeys()), requestResult(info.getAll())]);
    const items = infos.flatMap((item: unknown, index) => (isInfo(item) ? [{ ...item, key: keys[index] ?? "" }] : []));
    let total = items.reduce((sum, { size }) => sum + size, 0);
    for (const { key, size } of items.toSorted((one, other) => one.usedAt - other.usedAt)) {
      if (total <= limit) return;
      bytes.delete(key);
      info.delete(key);
      total -= size;
    }
  });
}

export async function forgetKeptMedia(key: string): Promise<void> {
  try {
    await change((bytes, info) => {
      bytes.delete(key);
      info.delete(key);
    });
  } catch (error) {
    console.warn("[MediaStore] Failed to forget:", error);
  }
}

/** Empties the store, unless the check says by now that it belongs to somebody. */
export async function clearKeptMedia(check: () => boolean): Promise<void> {
  try {
    await openMediaDb();
    if (!check()) return;
    generation += 1;
    await change((bytes, info) => {
      bytes.clear();
      info.clear();
    });
  } catch {
    // What can't be opened can't be read either.
  }
}

/** Resolves also when the deletion fails or has to wait for another tab. */
export async function deleteMediaDb(): Promise<void> {
  generation += 1;
  const open = opened;
  opened = undefined;
  try {
    (await open)?.close();
  } catch {
    // It never opened.
  }
  await dropDatabase(MEDIA_DB_NAME);
}

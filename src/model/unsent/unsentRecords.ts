import { KEPT_COPY_KINDS, keptDataKey } from "../../app/storage/keptUserData.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";

/** What waits on this device, for every user who writes here. */
const KINDS = [
  "wyndlark_drafts",
  "wyndlark_draft_replies",
  "wyndlark_draft_edits",
  "wyndlark_outbox",
  "wyndlark_withdrawn",
  "wyndlark_unsent_files",
  "wyndlark_recordings",
  "wyndlark_waiting_files",
  "wyndlark_forms",
  "wyndlark_tries",
] as const;
type UnsentKind = (typeof KINDS)[number];

/** Copies that only make the next start faster. They make room when a text that exists nowhere else doesn't fit. */
const KEPT_COPIES = ["wyndlark.threads.", "wyndlark.topics.", ...KEPT_COPY_KINDS.map((kind) => keptDataKey(kind, ""))];

const recordKey = (kind: UnsentKind, userId: string, id: string): string => `${kind}:${userId}:${id}`;

export function readUnsentRecord(kind: UnsentKind, userId: string, id: string): unknown {
  return deviceStorage.readJSON(recordKey(kind, userId, id));
}

/** Answers whether the record is on the device now. */
export function writeUnsentRecord(kind: UnsentKind, userId: string, id: string, record: unknown): boolean {
  const key = recordKey(kind, userId, id);
  if (deviceStorage.writeJSON(key, record)) return true;
  const copies = deviceStorage.keys().filter((copy) => KEPT_COPIES.some((prefix) => copy.startsWith(prefix)));
  deviceStorage.remove(...copies.filter((copy) => copy.endsWith(`.${userId}`)));
  return deviceStorage.writeJSON(key, record);
}

export function removeUnsentRecord(kind: UnsentKind, userId: string, id: string): void {
  deviceStorage.remove(recordKey(kind, userId, id));
}

/** Tells of each record that another tab has written or removed, by its user and ID with a colon between them. */
export function onRecordElsewhere(kind: UnsentKind, changed: (record: string) => void): void {
  const prefix = `${kind}:`;
  addEventListener("storage", ({ key }) => {
    if (key?.startsWith(prefix)) changed(key.slice(prefix.length));
  });
}

/**
 * Calls back when the user comes back from another tab and has changed there what is kept under such a key. Not at each
 * change: two tabs that follow each other's keys would write over the last ones.
 */
export function onReturnToChanged(isIt: (key: string) => boolean, changed: () => void): () => void {
  const ended = new AbortController();
  let isOld = false;
  const onStorage = ({ key }: StorageEvent) => {
    isOld ||= key !== null && isIt(key);
  };
  const onFocus = () => {
    if (isOld) changed();
    isOld = false;
  };
  addEventListener("storage", onStorage, { signal: ended.signal });
  addEventListener("focus", onFocus, { signal: ended.signal });
  return () => ended.abort();
}

/** The IDs of a user's records of some kinds. */
export function listUnsentIds(userId: string, ...kinds: UnsentKind[]): string[] {
  const prefixes = kinds.map((kind) => recordKey(kind, userId, ""));
  return deviceStorage.keys().flatMap((key) => {
    const prefix = prefixes.find((start) => key.startsWith(start));
    return prefix ? key.slice(prefix.length) : [];
  });
}

/** Removes everything that any user has written on this device and not sent. */
export function clearDraftsAndOutbox(): void {
  const keys = deviceStorage.keys().filter((key) => KINDS.some((kind) => key === kind || key.startsWith(`${kind}:`)));
  deviceStorage.remove(...keys);
}

/**
 * Earlier versions kept all records of a kind under one key. What finds no room under a key of its own stays
 * there until the next start.
 */
export function splitOldRecords(): void {
  for (const kind of KINDS) {
    const users = deviceStorage.readJSON(kind);
    if (!isRecord(users)) continue;
    const left = Object.entries(users).flatMap(([userId, records]) => {
      const unmoved = Object.entries(isRecord(records) ? records : {}).filter(
        ([id, record]) => !writeUnsentRecord(kind, userId, id, record),
      );
      return unmoved.length > 0 ? [[userId, Object.fromEntries(unmoved)]] : [];
    });
    if (left.length > 0) deviceStorage.writeJSON(kind, Object.fromEntries(left));
    else deviceStorage.remove(kind);
  }
}

splitOldRecords();

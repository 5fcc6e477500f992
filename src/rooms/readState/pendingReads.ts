import { isNativeApp } from "../../app/platform.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { appStorage } from "../../app/storage/appStorage.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";
import type { ChatListRoom } from "../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { nativePendingReadKey, pendingReadKey } from "./pendingReadKeys.ts";

/** Names the thread that a receipt is for; none where it is for the chat and all its threads. */
export interface ReceiptContent {
  thread_id?: string;
}

/** A chat that was read, or marked so, kept until the server shows it: meanwhile its old count must not come back. */
export interface PendingRead {
  /** The event that the receipt goes to; none in a chat without events. */
  target?: string;
  /** The time of the newest message or reply at that moment. */
  readUpTo: number;
  /** Where the user was in the chat: what its receipt says. The threads go on waiting for them then. */
  seen?: ReceiptContent;
  /** The receipt went through, and the marks of all threads if they were read too. */
  sent?: boolean;
  /** The run of the page that last wrote this. */
  start: string;
}

/** By place: the ID of a room or, for what was read in one of its threads, `threadPlace`. */
type PendingReads = Readonly<Record<string, PendingRead>>;

export const threadPlace = (roomId: string, rootId: string): string => `${roomId} ${rootId}`;

export function splitPlace(place: string): { roomId: string; rootId?: string } {
  const [roomId = "", rootId] = place.split(" ");
  return { roomId, rootId };
}

export const NOTHING_UNREAD = {
  unreadCount: 0,
  isMarkedUnread: false,
  mentionsMe: false,
  mentionedAt: undefined,
} as const;

const PENDING_READ_RUN_TOKEN = `${Date.now()}-${Math.random()}`;

export function loadPendingReads(userId: string): PendingReads {
  return readPendingReads(deviceStorage.readJSON(pendingReadKey(userId)));
}

/** Null deletes the record. A store that is full costs only the protection against a count that flashes. */
export function savePendingRead(userId: string, place: string, read: Omit<PendingRead, "start"> | null): void {
  if (userId !== useSessionStore.getState().userId) return;
  const others = withoutKey(loadPendingReads(userId), place);
  const reads = read ? { ...others, [place]: { ...read, start: PENDING_READ_RUN_TOKEN } } : others;
  const isEmpty = Object.keys(reads).length === 0;
  if (isEmpty) deviceStorage.remove(pendingReadKey(userId));
  else deviceStorage.writeJSON(pendingReadKey(userId), reads);
  if (!isNativeApp()) return;
  const key = nativePendingReadKey(userId);
  (isEmpty ? appStorage.remove(key) : appStorage.setJSON(key, reads)).catch(() => {});
}

/** Unless the user has read on meanwhile, or has marked the chat anew. */
export function noteAsSent(userId: string, roomId: string, read: Omit<PendingRead, "start">): void {
  const isLatest = loadPendingReads(userId)[roomId]?.readUpTo === read.readUpTo;
  if (isLatest) savePendingRead(userId, roomId, { ...read, sent: true });
}

/** A mark of this run stays: the rooms that the client keeps for the next start may be from before it. */
export function dropConfirmedRead(userId: string, roomId: string, read: PendingRead): void {
  if (read.seen || read.start !== PENDING_READ_RUN_TOKEN) savePendingRead(userId, roomId, null);
}

/** A phone that ends the app can lose the last writes to local storage; its own store has them. */
export async function restoreNativePendingReads(userId: string): Promise<void> {
  if (!isNativeApp()) return;
  const native = readPendingReads(await appStorage.getJSON(nativePendingReadKey(userId)));
  if (Object.keys(native).length === 0) return;
  deviceStorage.writeJSON(pendingReadKey(userId), { ...native, ...loadPendingReads(userId) });
  // Rows built from the client have taken the records into account, and count what has come since.
  if (!useRoomsStore.getState().fromDevice) return;
  for (const [roomId, read] of Object.entries(native)) {
    if (!read.seen) useRoomsStore.getState().updateRoom(roomId, NOTHING_UNREAD);
  }
}

/** The rows as the kept list holds them. Of a chat that the user was in, its threads may still count. */
export function withPendingReads(userId: string, rows: readonly ChatListRoom[]): ChatListRoom[] {
  const reads = loadPendingReads(userId);
  return rows.map((row) => {
    const read = reads[row.roomId];
    return read && !read.seen ? { ...row, ...NOTHING_UNREAD } : row;
  });
}

function readPendingReads(stored: unknown): PendingReads {
  const entries = Object.entries(isRecord(stored) ? stored : {});
  return Object.fromEntries(entries.flatMap(([roomId, read]) => (isPendingRead(read) ? [[roomId, read]] : [])));
}

function isPendingRead(value: unknown): value is PendingRead {
  if (!isRecord(value) || typeof value.readUpTo !== "number" || typeof value.start !== "string") return false;
  if (value.seen !== undefined && !isRecord(value.seen)) return false;
  return value.target === undefined || typeof value.target === "string";
}

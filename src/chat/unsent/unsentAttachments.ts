import { isRecord } from "../../app/values/isRecord.ts";
import { deleteAttachmentDatabase, withUnsentAttachmentStore } from "./attachmentDatabase.ts";
import type { BatchMarker } from "./batch.ts";

/** A larger file is lost with the page. */
export const UNSENT_ATTACHMENT_MAX_BYTES = 100 * 1024 * 1024;

interface AttachmentDetails {
  txnId: string;
  userId: string;
  roomId: string;
  /** The root of the thread that it goes into. */
  threadId?: string;
  name: string;
  type: string;
  /** When the user sent it. */
  timestamp: number;
  batch?: BatchMarker;
  voice?: { durationMs: number; waveform: number[] };
}

/** A file on its way to the server. */
export interface UnsentAttachment extends AttachmentDetails {
  blob: Blob;
}

/** On the device the bytes themselves: the picked file may be gone by the next start. */
interface StoredAttachment extends AttachmentDetails {
  data: ArrayBuffer;
}

/** Every file of this page, also those that the database has no room for. */
const unsentAttachmentsInMemory = new Map<string, UnsentAttachment>();

function isStoredAttachment(value: unknown): value is StoredAttachment {
  return isRecord(value) && typeof value.txnId === "string" && value.data instanceof ArrayBuffer;
}

function withBlob({ data, ...details }: StoredAttachment): UnsentAttachment {
  return { ...details, blob: new Blob([data], { type: details.type }) };
}

/** Answers whether the file would survive a reload. */
export async function keepUnsentAttachment(attachment: UnsentAttachment): Promise<boolean> {
  const { blob, ...details } = attachment;
  unsentAttachmentsInMemory.set(details.txnId, attachment);
  if (blob.size > UNSENT_ATTACHMENT_MAX_BYTES) return false;
  try {
    const stored: StoredAttachment = { ...details, data: await blob.arrayBuffer() };
    // Sent, cancelled or replaced while its bytes were read.
    if (unsentAttachmentsInMemory.get(details.txnId) !== attachment) return false;
    unsentAttachmentsInMemory.set(details.txnId, withBlob(stored));
    await withUnsentAttachmentStore("readwrite", (store) => store.put(stored));
    return true;
  } catch (error) {
    console.warn("[unsentAttachments] Couldn't store attachment:", error);
    return false;
  }
}

export async function getUnsentAttachment(txnId: string): Promise<UnsentAttachment | undefined> {
  const inMemory = unsentAttachmentsInMemory.get(txnId);
  if (inMemory) return inMemory;
  try {
    const stored: unknown = await withUnsentAttachmentStore("readonly", (store) => store.get(txnId));
    return isStoredAttachment(stored) ? withBlob(stored) : undefined;
  } catch {
    return undefined;
  }
}

/** The user's files, in the order in which they were sent. */
export async function listUnsentAttachments(userId: string): Promise<UnsentAttachment[]> {
  const stored: unknown[] = await withUnsentAttachmentStore("readonly", (store) => store.getAll()).catch(() => []);
  const attachments = new Map(stored.filter(isStoredAttachment).map((record) => [record.txnId, withBlob(record)]));
  for (const [txnId, attachment] of unsentAttachmentsInMemory) attachments.set(txnId, attachment);
  return [...attachments.values()]
    .filter((attachment) => attachment.userId === userId)
    .toSorted((one, other) => one.timestamp - other.timestamp);
}

export async function deleteUnsentAttachment(txnId: string): Promise<void> {
  unsentAttachmentsInMemory.delete(txnId);
  try {
    await withUnsentAttachmentStore("readwrite", (store) => store.delete(txnId));
  } catch (error) {
    console.warn("[unsentAttachments] Couldn't remove attachment:", error);
  }
}

/** Forgets the files of all users on this device. */
export function clearUnsentAttachments(): void {
  unsentAttachmentsInMemory.clear();
  deleteAttachmentDatabase();
}

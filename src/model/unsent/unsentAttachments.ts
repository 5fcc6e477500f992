import { isRecord } from "../../app/values/isRecord.ts";
import { deleteAttachmentDatabase, withUnsentAttachmentStore } from "./attachmentDatabase.ts";
import {
  type AttachmentNote,
  readAttachmentNotes,
  removeAttachmentNote,
  saveAttachmentNote,
} from "./attachmentNotes.ts";
import type { BatchMarker } from "./batch.ts";
import { readableCopy } from "./pickedFiles.ts";

/** A larger file is lost with the page. */
export const UNSENT_ATTACHMENT_MAX_BYTES = 100 * 1024 * 1024;

/**
 * Up to this size a file is stored as plain bytes, which every browser can. Copying more would hold up the page and
 * the upload; a blob the browser writes in the background.
 */
const STORED_AS_BYTES_MAX = 2 * 1024 * 1024;

interface AttachmentDetails extends AttachmentNote {
  type: string;
  batch?: BatchMarker;
  voice?: { durationMs: number; waveform: number[] };
}

/** A file on its way to the server. */
export interface UnsentAttachment extends AttachmentDetails {
  blob: Blob;
  /** The page ended before the device had its bytes. What is left only tells the user so. */
  lost?: true;
}

/** On the device the bytes themselves: the picked file may be gone by the next start. */
interface StoredAttachment extends AttachmentDetails {
  data: ArrayBuffer | Blob;
  /** It got a note: once that is gone, the file has been sent or deleted. */
  noted?: boolean;
}

/** Every file of this page, also those that the database has no room for. */
const unsentAttachmentsInMemory = new Map<string, UnsentAttachment>();

function isStoredAttachment(value: unknown): value is StoredAttachment {
  return (
    isRecord(value) &&
    typeof value.txnId === "string" &&
    (value.data instanceof ArrayBuffer || value.data instanceof Blob)
  );
}

function withBlob({ data, noted: _noted, ...details }: StoredAttachment): UnsentAttachment {
  return { ...details, blob: new Blob([data], { type: details.type }) };
}

export const storable = async (blob: Blob): Promise<ArrayBuffer | Blob> =>
  blob.size <= STORED_AS_BYTES_MAX ? await blob.arrayBuffer() : blob;

/** Answers whether the file would survive a reload. */
export async function keepUnsentAttachment(attachment: UnsentAttachment): Promise<boolean> {
  const { blob, ...details } = attachment;
  unsentAttachmentsInMemory.set(details.txnId, attachment);
  const noted = saveAttachmentNote(details);
  if (blob.size > UNSENT_ATTACHMENT_MAX_BYTES) return false;
  try {
    const data = await storable(await readableCopy(blob));
    const stored: StoredAttachment = { ...details, noted, data };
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

const readStored = (): Promise<unknown[]> => withUnsentAttachmentStore("readonly", (store) => store.getAll());

/** The user's files, in the order in which they were sent. */
export async function listUnsentAttachments(userId: string): Promise<UnsentAttachment[]> {
  // A page that is busy starting can miss the answer, and would call the files lost.
  const stored: unknown[] = await readStored()
    .catch(readStored)
    .catch(() => []);
  const attachments = new Map<string, UnsentAttachment>(
    readAttachmentNotes(userId).map((note) => [note.txnId, { ...note, type: "", blob: new Blob(), lost: true }]),
  );
  for (const record of stored.filter(isStoredAttachment).filter((record) => record.userId === userId)) {
    if (record.noted && !attachments.has(record.txnId)) void deleteUnsentAttachment(userId, record.txnId);
    else attachments.set(record.txnId, withBlob(record));
  }
  for (const [txnId, attachment] of unsentAttachmentsInMemory) attachments.set(txnId, attachment);
  return [...attachments.values()]
    .filter((attachment) => attachment.userId === userId)
    .toSorted((one, other) => one.timestamp - other.timestamp);
}

export async function deleteUnsentAttachment(userId: string, txnId: string): Promise<void> {
  removeAttachmentNote(userId, txnId);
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

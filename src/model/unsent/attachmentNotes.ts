import { isRecord } from "../../app/values/isRecord.ts";
import { listUnsentIds, readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "./unsentRecords.ts";

/**
 * Says that a file waits to be sent. Writing or deleting its bytes takes time, and the page may end meanwhile; a note
 * is written and removed at once.
 */
export interface AttachmentNote {
  txnId: string;
  userId: string;
  roomId: string;
  /** The root of the thread that it goes into. */
  threadId?: string;
  name: string;
  /** When the user sent it. */
  timestamp: number;
}

const KIND = "wyndlark_unsent_files";

/** Answers whether the note is on the device now. */
export function saveAttachmentNote({ txnId, userId, roomId, threadId, name, timestamp }: AttachmentNote): boolean {
  return writeUnsentRecord(KIND, userId, txnId, { txnId, userId, roomId, threadId, name, timestamp });
}

export function removeAttachmentNote(userId: string, txnId: string): void {
  removeUnsentRecord(KIND, userId, txnId);
}

export function readAttachmentNotes(userId: string): AttachmentNote[] {
  return listUnsentIds(userId, KIND)
    .map((txnId) => readUnsentRecord(KIND, userId, txnId))
    .filter(isAttachmentNote)
    .filter((note) => note.userId === userId);
}

function isAttachmentNote(value: unknown): value is AttachmentNote {
  return (
    isRecord(value) &&
    [value.txnId, value.roomId, value.name, value.threadId ?? ""].every((field) => typeof field === "string") &&
    typeof value.timestamp === "number"
  );
}

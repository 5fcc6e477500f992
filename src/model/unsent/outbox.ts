import { compareTransactionIds } from "../../app/client/sending/compareTransactionIds.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { listUnsentIds, readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "./unsentRecords.ts";

/** A text or an edit that the server has not taken yet, complete as it is sent. */
interface OutboxEntry {
  roomId: string;
  content: Record<string, unknown>;
  /** The thread in whose box an edit was written. */
  threadId?: string;
}

/**
 * Comes before the request to send, which uses the same transaction ID: sent a second time under it, the
 * message still arrives once.
 */
export function saveOutboxEntry(userId: string, txnId: string, entry: OutboxEntry): void {
  writeUnsentRecord("wyndlark_outbox", userId, txnId, entry);
}

export function removeOutboxEntry(userId: string, txnId: string): void {
  removeUnsentRecord("wyndlark_outbox", userId, txnId);
}

function readOutboxEntry(userId: string, txnId: string): OutboxEntry | undefined {
  const entry = readUnsentRecord("wyndlark_outbox", userId, txnId);
  if (!isRecord(entry) || typeof entry.roomId !== "string" || !isRecord(entry.content)) return undefined;
  const threadId = typeof entry.threadId === "string" ? entry.threadId : undefined;
  return { roomId: entry.roomId, content: entry.content, threadId };
}

/** What waits to be sent, by transaction ID, in the order in which it was written. */
export function readOutbox(userId: string): Map<string, OutboxEntry> {
  const outbox = new Map<string, OutboxEntry>();
  // The entries of "@a:server:8448" begin like those of "@a:server".
  const ids = listUnsentIds(userId, "wyndlark_outbox").filter((id) => !id.includes(":"));
  for (const txnId of ids.toSorted(compareTransactionIds)) {
    const entry = readOutboxEntry(userId, txnId);
    if (entry) outbox.set(txnId, entry);
  }
  return outbox;
}

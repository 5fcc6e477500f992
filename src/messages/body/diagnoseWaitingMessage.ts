/*
 * Keeps, for as long as the page lives, when each unreadable message was first drawn and which
 * ones were checked. The notices take their delays from the first, and the second limits each
 * event to one check, however many notices ask.
 */
import { type MatrixClient, MatrixEventEvent } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { decryptAgain } from "../../app/client/events/decryptAgain.ts";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { fetchMessage } from "../../model/messages/followMessage.ts";

export const WAITING_CHECK_MS = 30_000;

const waitingSince = new Map<string, number>();
const waitingChecked = new Set<string>();

/** How long ago this page first drew the unreadable message. */
export function waitedFor(eventId: string): number {
  // The first call starts the clock and returns about 0. Later calls keep that start.
  const since = waitingSince.get(eventId) ?? Date.now();
  waitingSince.set(eventId, since);
  return Date.now() - since;
}

/** One more try for a message that stays unreadable, and a report when that fails too. */
export async function diagnoseWaitingMessage(roomId: string, eventId: string): Promise<void> {
  const client = getClient();
  if (!client || waitingChecked.has(eventId)) return;
  // Marked before the first await, so that a second notice's timer finds it taken. Without a
  // client nothing is marked, and a later call can still try.
  waitingChecked.add(eventId);
  try {
    const loaded = client.getRoom(roomId)?.findEventById(eventId);
    const event = loaded ?? (await fetchMessage(roomId, eventId));
    const isUnreadable = () => event.isDecryptionFailure() || event.getType() === "m.room.encrypted";
    if (isUnreadable()) await decryptAgain(client, event);
    if (!isUnreadable()) {
      // Also reached without a retry, when the event has become readable in the meantime.
      client.emit(MatrixEventEvent.Decrypted, event);
      return;
    }
    reportClientError("message-waiting", "A message stayed waiting", {
      inRoom: loaded !== undefined,
      reason: event.decryptionFailureReason ?? "none",
      ...(await backupFacts(client)),
    });
  } catch (error) {
    reportClientError("message-waiting", error);
  }
}

/**
 * Failed lookups turn into values, so that they don't replace the report with their own error.
 */
async function backupFacts(client: MatrixClient) {
  const crypto = client.getCrypto();
  return {
    backupVersion: await crypto?.getActiveSessionBackupVersion().catch(() => "error"),
    backupKey: Boolean(await crypto?.getSessionBackupPrivateKey().catch(() => null)),
  };
}

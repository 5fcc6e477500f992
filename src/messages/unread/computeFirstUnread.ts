import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { isOwnWriting } from "../../model/rooms/readPoint.ts";

/** How far the user had read when the chat was opened. */
export interface ReadPoint {
  myUserId: string;
  /** The time of the room's newest event at the opening: what comes later, the user sees coming. */
  openedAt: number;
  eventId: string;
  /** When the receipt was sent. */
  receiptTs: number;
  /** When its event was sent, if that is known. */
  sentAt?: number;
}

/** How far back the room's history is loaded without a gap. */
export interface LoadedHistory {
  oldestTs?: number;
  hasStart: boolean;
}

export interface Candidate {
  eventId: string;
  readUpTo: number;
  /** The rows reach back to the read point, be it only by an island around it. */
  plausible: boolean;
  /** Nothing is missing between the read point and the latest row. */
  gapless: boolean;
}

/** The first of the loaded rows that the user has not read. Rows that are not loaded may come before it. */
export function computeFirstUnread(
  rows: readonly TimelineEvent[],
  point: ReadPoint,
  history: LoadedHistory,
): Candidate | undefined {
  const { myUserId, openedAt } = point;
  const readRow = rows.findLast((row) => row.eventId === point.eventId);
  const readTime = readRow?.timestamp ?? point.sentAt;
  const base = readTime ?? point.receiptTs;
  // Who writes has read what came before.
  const readUpTo = rows.reduce(
    (latest, row) =>
      row.timestamp <= openedAt && isOwnWriting(row, myUserId) ? Math.max(latest, row.timestamp) : latest,
    base,
  );
  const first = rows.find(
    ({ sender, timestamp }) => sender !== myUserId && timestamp > readUpTo && timestamp <= openedAt,
  );
  if (!first) return undefined;
  const isTimeCertain = readTime !== undefined || readUpTo > base;
  const gapless = history.hasStart || (isTimeCertain && (history.oldestTs ?? Infinity) <= readUpTo);
  return { eventId: first.eventId, readUpTo, gapless, plausible: gapless || readRow !== undefined };
}

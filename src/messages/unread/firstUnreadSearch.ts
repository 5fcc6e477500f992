import { ClientEvent, type MatrixClient, type Room, SyncState } from "matrix-js-sdk";
import { findPrecedingOthersMessage, rememberContextWindow } from "../../app/client/events/eventLookups.ts";
import { pause } from "../../app/waiting/pause.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { readSoFar } from "../../rooms/readState/readSoFar.ts";
import { type Candidate, computeFirstUnread, type ReadPoint } from "./computeFirstUnread.ts";
import { findReadPointOnServer } from "./findReadPointOnServer.ts";

export interface FirstUnread {
  eventId: string | null;
  /** The row is final. Until then it is only the first unread one among those loaded. */
  settled: boolean;
  /** The event that the user's receipt named. */
  readFrom?: string;
  /** Unread messages are still to be loaded. */
  lacksUnread: boolean;
}

export const NO_FIRST_UNREAD: FirstUnread = { eventId: null, settled: true, lacksUnread: false };

const FIRST_RETRY_MS = 2000;
const LONGEST_RETRY_MS = 30_000;

interface FirstUnreadSearch {
  /** What is known by now. */
  resultFor(rows: readonly TimelineEvent[]): FirstUnread;
  /** Asks the server for what these rows leave open. */
  proceed(rows: readonly TimelineEvent[]): void;
  /** Searches until the answer is called, and tells when it has learnt something. */
  run(onNews: () => void): () => void;
}

/** For one visit of a chat, which may have begun with a return to it. A row counts as the first unread once the server knows no unread message before it. */
export function searchFirstUnread(client: MatrixClient, room: Room, returnedAt = 0): FirstUnreadSearch {
  // The kept copy of the receipt can be minutes old.
  let synced = client.getSyncState() === SyncState.Syncing;
  let point = synced ? readMyReceipt(room, returnedAt) : undefined;
  let final: string | undefined;
  let tell: (() => void) | undefined;
  const asked = new Set<string>();
  /** By candidate: the unread message before it, or null for none. */
  const verdicts = new Map<string, string | null>();

  function candidateAmong(rows: readonly TimelineEvent[]): Candidate | undefined {
    if (!point) return undefined;
    const live = room.getLiveTimeline().getEvents();
    point.sentAt ??= room.findEventById(point.eventId)?.getTs();
    const hasStart = live.some((event) => event.getType() === "m.room.create");
    return computeFirstUnread(rows, point, { oldestTs: live[0]?.getTs(), hasStart });
  }

  function resultFor(rows: readonly TimelineEvent[]): FirstUnread {
    const candidate = candidateAmong(rows);
    const readFrom = point?.eventId;
    // Also with the row found: who reads on from it must not skip messages without knowing.
    const lacksUnread = candidate?.gapless === false;
    if (final) return { eventId: final, settled: true, readFrom, lacksUnread };
    if (!candidate) return NO_FIRST_UNREAD;
    const earlier = candidate.plausible ? verdicts.get(candidate.eventId) : undefined;
    // With all of the history since the read point at hand, an earlier message that has no row will never get one.
    const isFirst = earlier === null || (earlier && (candidate.gapless || rows.some((row) => row.eventId === earlier)));
    if (isFirst) final = candidate.eventId;
    return { eventId: candidate.eventId, settled: Boolean(isFirst), readFrom, lacksUnread };
  }

  function proceed(rows: readonly TimelineEvent[]): void {
    const candidate = final ? undefined : candidateAmong(rows);
    const read = point;
    if (read && read.sentAt === undefined) {
      void askUntilAnswered(read.eventId, async () => {
        read.sentAt = (await client.fetchRoomEvent(room.roomId, read.eventId)).origin_server_ts;
        return true;
      });
    }
    if (candidate?.plausible) void askUntilAnswered(candidate.eventId, () => askForVerdict(candidate));
  }

  async function askForVerdict({ eventId, readUpTo }: Candidate): Promise<boolean> {
    const known = findPrecedingOthersMessage(room.roomId, eventId, client.getSafeUserId());
    const earlier = known ?? (await findReadPointOnServer(client, room.roomId, eventId));
    if (earlier === undefined) return false;
    // The next visit may begin at the same message.
    if (earlier && !known) rememberContextWindow(room.roomId, [earlier, { event_id: eventId }]);
    verdicts.set(eventId, (earlier && (earlier.origin_server_ts ?? 0) > readUpTo && earlier.event_id) || null);
    return true;
  }

  async function askUntilAnswered(about: string, ask: () => Promise<boolean>): Promise<void> {
    if (asked.has(about)) return;
    asked.add(about);
    for (let delay = FIRST_RETRY_MS; !(await ask().catch(() => false)); delay = Math.min(delay * 2, LONGEST_RETRY_MS)) {
      await pause(delay);
      if (!tell) return;
    }
    tell?.();
  }

  function onSync(state: SyncState | null): void {
    if (synced || state !== SyncState.Syncing) return;
    synced = true;
    point = readMyReceipt(room, returnedAt);
    tell?.();
  }

  function run(onNews: () => void): () => void {
    tell = onNews;
    client.on(ClientEvent.Sync, onSync);
    onSync(client.getSyncState());
    return () => {
      tell = undefined;
      client.off(ClientEvent.Sync, onSync);
    };
  }

  return { resultFor, proceed, run };
}

export function newestLiveEventTs(room: Room): number {
  return room.getLiveTimeline().getEvents().at(-1)?.getTs() ?? Infinity;
}

function readMyReceipt(room: Room, returnedAt: number): ReadPoint | undefined {
  const read = readSoFar(room);
  const openedAt = Math.max(newestLiveEventTs(room), returnedAt);
  return read && { myUserId: room.myUserId, openedAt, eventId: read.eventId, receiptTs: read.time };
}

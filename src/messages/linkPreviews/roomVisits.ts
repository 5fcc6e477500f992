import { ClientEvent, type MatrixClient, type MatrixEvent, SyncState } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";

/*
 * A card makes its message taller. So it may come at once only to a message that is itself just arriving, and later
 * only among the last few while the user is looking at those. This is what is remembered to tell the cases apart.
 */
interface Visit {
  openedAt: number;
  atLatest: boolean;
  /** The time of the newest message that the room held, once a sync with the server has confirmed it. */
  newestAtOpen?: number;
}

const FRESH_MESSAGE_MS = 60_000;
const LAST_MESSAGES = 3;

const visits = new Map<string, Visit>();
const followed = new WeakSet<MatrixClient>();

/** Before the chat's messages are first drawn. */
export function markRoomOpenedForPreviews(roomId: string): void {
  visits.set(roomId, { openedAt: Date.now(), atLatest: true });
  rememberSeenMessages(roomId);
  const client = getClient();
  if (!client || followed.has(client)) return;
  followed.add(client);
  client.on(ClientEvent.Sync, () => [...visits.keys()].forEach(rememberSeenMessages));
}

/** Notes what the room holds, at the first call that finds it up to date. */
export function rememberSeenMessages(roomId: string): void {
  const visit = visits.get(roomId);
  if (!visit || visit.newestAtOpen !== undefined || !isSyncing()) return;
  const before = liveEvents(roomId).filter((event) => (sendTimeFromTxnId(txnIdOf(event)) ?? 0) < visit.openedAt);
  if (before.length > 0) visit.newestAtOpen = before.reduce((newest, event) => Math.max(newest, event.getTs()), 0);
}

export function setRoomAtLatestForPreviews(roomId: string, atLatest: boolean): void {
  const visit = visits.get(roomId);
  if (visit) visit.atLatest = atLatest;
}

/** Zero for a room that was never opened. */
export function roomOpenedAt(roomId: string): number {
  return visits.get(roomId)?.openedAt ?? 0;
}

/** Whether the message was written or has arrived just now, with the chat open. */
export function isFreshMessage(roomId: string, eventId: string, timestamp: number): boolean {
  const visit = visits.get(roomId);
  if (!visit || Date.now() - timestamp >= FRESH_MESSAGE_MS) return false;
  const event = getClient()?.getRoom(roomId)?.findEventById(eventId);
  const sentAt = sendTimeFromTxnId((event && txnIdOf(event)) ?? eventId);
  if (sentAt !== undefined) return sentAt >= visit.openedAt;
  return isSyncing() && timestamp > (visit.newestAtOpen ?? Infinity);
}

/** Whether the user is at the end of the chat, and the message is one of the last there. */
export function isAmongLastMessages(roomId: string, eventId: string): boolean {
  if (visits.get(roomId)?.atLatest === false) return false;
  return liveEvents(roomId)
    .filter(
      (event) =>
        event.getType() === "m.room.message" && !event.isRelation("m.replace") && !event.isRelation("m.thread"),
    )
    .slice(-LAST_MESSAGES)
    .some((event) => event.getId() === eventId || txnIdOf(event) === eventId);
}

/** This app's transaction IDs begin with the time, also at the end of a local echo's ID. */
function sendTimeFromTxnId(id: string | undefined): number | undefined {
  const digits = id && /^(?:~.*:)?m(\d+)\./.exec(id)?.[1];
  return digits ? Number(digits) : undefined;
}

const txnIdOf = (event: MatrixEvent) => event.getTxnId() ?? event.getUnsigned().transaction_id;
const liveEvents = (roomId: string) => getClient()?.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
const isSyncing = () => getClient()?.getSyncState() === SyncState.Syncing;

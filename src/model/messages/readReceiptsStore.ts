import { KnownMembership, type MatrixEvent, type Room, RoomEvent, RoomStateEvent } from "matrix-js-sdk";
import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { isServerEventId } from "./content/isServerEventId.ts";

const NO_READERS: readonly string[] = [];
const RECEIPT_REFRESH_COUNT = 50;

interface TrackedEvent {
  timestamp: number;
  readers: readonly string[];
}

/** By room and event: what views have asked about. */
const roomReceipts = new Map<string, Map<string, TrackedEvent>>();

/** Only tells the views when to ask again: a bubble that comes or goes doesn't wake all the others. */
const useReadReceiptsStore = create(() => ({ changes: 0 }));
const tellViews = () => useReadReceiptsStore.setState(({ changes }) => ({ changes: changes + 1 }));

/** Each question walks the room's timeline, and nobody un-reads: only those are asked about who haven't read it yet. */
function withNewReaders(
  room: Room,
  eventId: string,
  readers: readonly string[],
  userIds = visitorsOf(room, eventId),
): readonly string[] {
  const added = userIds.filter((userId) => !readers.includes(userId) && room.hasUserReadEvent(userId, eventId));
  return added.length > 0 ? [...readers, ...added] : readers;
}

/** The joined members who can have read an event. Most of a large room have neither written nor read anything there. */
function visitorsOf(room: Room, eventId: string): string[] {
  const threadIds = [eventId, room.findEventById(eventId)?.threadRootId ?? ""];
  const places = [room, ...threadIds.flatMap((id) => room.getThread(id) ?? [])];
  const events = places.flatMap((place) => place.getUnfilteredTimelineSet().getLiveTimeline().getEvents());
  const writers = new Set(events.map((event) => event.getSender()));
  const hasReceipt = (userId: string) =>
    room.getLastUnthreadedReceiptFor(userId) ?? places.some((place) => place.getReadReceiptForUserId(userId));
  const joined = room.getJoinedMembers().map(({ userId }) => userId);
  return joined.filter((userId) => writers.has(userId) || hasReceipt(userId));
}

/** A receipt's content goes by event, by kind of receipt, and then by user. */
function usersOf(receipt: MatrixEvent): string[] {
  const kinds = Object.values(receipt.getContent()).filter(isRecord);
  return kinds.flatMap((kind) => Object.values(kind).filter(isRecord)).flatMap((users) => Object.keys(users));
}

/** The joined members who have read an event. The list stays the same object until they change. */
function getReadersForEvent(roomId: string, eventId: string): readonly string[] {
  const known = roomReceipts.get(roomId)?.get(eventId);
  if (known) return known.readers;
  const room = getClient()?.getRoom(roomId);
  const event = isServerEventId(eventId) ? room?.findEventById(eventId) : undefined;
  if (!room || !event) return NO_READERS;
  const tracked = { timestamp: event.getTs(), readers: withNewReaders(room, eventId, NO_READERS) };
  roomReceipts.set(roomId, (roomReceipts.get(roomId) ?? new Map()).set(eventId, tracked));
  return tracked.readers;
}

/** The newest by their time, not the last asked about: those are the oldest once the user has scrolled back. */
function updateRoomReceipts(room: Room, userIds?: string[]): void {
  const tracked = [...(roomReceipts.get(room.roomId) ?? [])];
  const newest = tracked
    .toSorted(([, one], [, other]) => one.timestamp - other.timestamp)
    .slice(-RECEIPT_REFRESH_COUNT);
  for (const [eventId, event] of newest) event.readers = withNewReaders(room, eventId, event.readers, userIds);
  tellViews();
}

/** Keeps the readers current while a chat is open. The answer ends that. */
export function subscribeToRoom(room: Room): () => void {
  const onReceipt = (receipt: MatrixEvent) =>
    updateRoomReceipts(
      room,
      usersOf(receipt).filter((userId) => room.hasMembershipState(userId, KnownMembership.Join)),
    );
  // Nobody counts as a reader before they are known to be a member.
  let complete = room.membersLoaded();
  const onState = () => {
    if (complete || !room.membersLoaded()) return;
    complete = true;
    updateRoomReceipts(room);
  };
  room.on(RoomEvent.Receipt, onReceipt).on(RoomStateEvent.Update, onState);
  updateRoomReceipts(room);
  return () => {
    room.off(RoomEvent.Receipt, onReceipt).off(RoomStateEvent.Update, onState);
    // What somebody else has read stays read, and spares the next visit the questions.
    const tracked = roomReceipts.get(room.roomId);
    for (const [eventId, { readers }] of tracked ?? []) {
      if (readers.every((userId) => userId === room.myUserId)) tracked?.delete(eventId);
    }
  };
}

export function useReaders(roomId: string, eventId: string | undefined): readonly string[] {
  return useReadReceiptsStore(() => (eventId ? getReadersForEvent(roomId, eventId) : NO_READERS));
}

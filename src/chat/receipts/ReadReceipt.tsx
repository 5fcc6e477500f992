import type { Room } from "matrix-js-sdk";
import { useEffect } from "react";
import { type StoreApi, useStore } from "zustand";
import type { Absence } from "../../messages/unread/absence.ts";
import { findNewestRow } from "../../model/messages/roomTimelines.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { noteChatSeen } from "../../rooms/readState/noteSeen.ts";
import { startReadingRoom } from "../../rooms/readState/roomBeingRead.ts";
import { useAttention } from "./attention.ts";

/** Changes that follow each other quickly lead to one receipt. */
const SETTLE_MS = 500;

interface ReadReceiptProps {
  roomId: string;
  /** Once the chat is open. */
  room: Room | undefined;
  pane: HTMLElement | null;
  atLatest: boolean;
  /** A store, since it changes all through a scroll: only this is drawn again then, not the list. */
  lastSeenRow: StoreApi<string | null>;
  onReturn: (absence: Absence) => void;
}

/** Tells the others how far the user has read, but only while they can really be reading. */
export function ReadReceipt({ roomId, room, pane, atLatest, lastSeenRow, onReturn }: ReadReceiptProps) {
  // Also a reply in a thread: the server counts it as unread until the receipt covers it.
  const newestId = useTimelineStore(() => room && findNewestRow(room.roomId)?.eventId);
  const lastSeen = useStore(lastSeenRow);
  const isLooking = useAttention(roomId, pane, room !== undefined, onReturn);
  const eligible = isLooking && (atLatest || lastSeen !== null);

  useEffect(() => {
    if (!room || !eligible || !newestId) return undefined;
    const target = atLatest ? undefined : (lastSeen ?? undefined);
    const timer = setTimeout(() => noteChatSeen(room, target), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [room, eligible, atLatest, lastSeen, newestId]);

  const readingRoomId = eligible && atLatest ? room?.roomId : undefined;
  useEffect(() => (readingRoomId ? startReadingRoom(readingRoomId) : undefined), [readingRoomId]);
  return null;
}

import type { Room } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { type StoreApi, useStore } from "zustand";
import { findNewestRow } from "../../model/messages/roomTimelines.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { startReadingRoom } from "../../rooms/readState/roomBeingRead.ts";
import { sendRoomReadReceipt } from "../../rooms/readState/sendRoomReadReceipt.ts";
import { useElementVisible, useUserActive, useWindowFocused } from "./attention.ts";
import { makeReceiptSender } from "./receiptSender.ts";

interface ReadReceiptProps {
  /** Once the chat is open. */
  room: Room | undefined;
  pane: HTMLElement | null;
  atLatest: boolean;
  /** A store, since it changes all through a scroll: only this is drawn again then, not the list. */
  lastSeenRow: StoreApi<string | null>;
}

/** Tells the others how far the user has read, but only while they can really be reading. */
export function ReadReceipt({ room, pane, atLatest, lastSeenRow }: ReadReceiptProps) {
  // Also a reply in a thread: the server counts it as unread until the receipt covers it.
  const newestId = useTimelineStore(() => room && findNewestRow(room.roomId)?.eventId);
  const lastSeen = useStore(lastSeenRow);
  const [sender] = useState(makeReceiptSender);
  const focused = useWindowFocused();
  const active = useUserActive();
  const visible = useElementVisible(pane);
  const eligible = focused && active && visible && (atLatest || lastSeen !== null);

  useEffect(() => {
    if (!room || !eligible || !newestId) return undefined;
    const target = atLatest ? undefined : (lastSeen ?? undefined);
    sender.request(() => sendRoomReadReceipt(room.client, room.roomId, false, target));
    return sender.cancel;
  }, [sender, room, eligible, atLatest, lastSeen, newestId]);

  const readingRoomId = eligible && atLatest ? room?.roomId : undefined;
  useEffect(() => (readingRoomId ? startReadingRoom(readingRoomId) : undefined), [readingRoomId]);
  return null;
}

import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useStore } from "zustand";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isRequestAnswerRow } from "../../model/cards/isRequestAnswerRow.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { isOwnWriting } from "../../model/rooms/readPoint.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import type { ListController } from "../list/scrolling/listController.ts";
import { markRow } from "../list/scrolling/markRow.ts";
import { isInView } from "../list/scrolling/rowElements.ts";
import { AUTO_LOAD_LIMIT } from "../list/scrolling/savedPlaceSearch.ts";
import type { FirstUnread } from "./firstUnreadSearch.ts";

export interface JumpToUnread {
  /** Zero while it is not known. */
  count: number;
  /** The user has asked, and the first unread row is still being looked for. */
  jumping: boolean;
  jump(): void;
}

interface UnreadInList {
  roomId: string;
  controller: ListController;
  rows: readonly TimelineEvent[];
  firstUnread: FirstUnread;
  /** The row that has the unread line, or its spot. */
  markerId: string | undefined;
  onLoadAround?: (eventId: string) => Promise<unknown>;
  returnedAt?: number;
}

const findMarker = (controller: ListController) => controller.view()?.rows.querySelector(".timeline-row > .unread");

/** The way to the unread line, until the user has seen it or has written under it. */
export function useJumpToUnread(list: UnreadInList): JumpToUnread | undefined {
  const { controller, rows, firstUnread, markerId } = list;
  const { eventId, settled, readFrom } = firstUnread;
  const unseen = useIsMarkerUnseen(controller, markerId);
  const counted = useLargestUnreadCount(list.roomId, list.returnedAt);
  const myUserId = useSessionStore((state) => state.userId);
  const under = useMemo(() => {
    const first = eventId ? rows.findIndex((row) => row.eventId === eventId) : -1;
    const unread = first < 0 ? [] : rows.slice(first);
    const messages = unread.filter((row) => row.type === "m.room.message").length;
    return { messages, answered: unread.some((row) => isOwnWriting(row, myUserId)) };
  }, [rows, eventId, myUserId]);

  function loadAroundReceipt(): void {
    // The loads of older rows get there too, only later.
    if (readFrom) list.onLoadAround?.(readFrom).catch(() => undefined);
  }
  const loadAroundOnce = useEffectEvent(loadAroundReceipt);
  const isFar = !settled && firstUnread.lacksUnread;
  useEffect(() => {
    if (isFar) loadAroundOnce();
  }, [isFar]);

  const [jumps, setJumps] = useState({ asked: 0, made: 0 });
  const isSpent = useStore(controller.store, (state) => state.unreadLoads >= AUTO_LOAD_LIMIT);
  // When the search gives up, the earliest unread row that it found is better than none.
  if (jumps.asked > jumps.made && (settled || isSpent)) setJumps({ ...jumps, made: jumps.asked });
  const latestAt = useEffectEvent(() => latestMessageAt(rows));
  useLayoutEffect(() => {
    const view = controller.view();
    const marker = jumps.made > 0 ? findMarker(controller) : undefined;
    if (!view || !marker?.parentElement) return;
    view.showAtTop(marker);
    // A thread can lie over the chat by now.
    controller.store.setState({ ledToUnread: isInView(view.scroller, marker) ? latestAt() : 0 });
    return markRow(marker.parentElement);
  }, [controller, jumps.made]);

  function jump(): void {
    controller.view()?.touch();
    controller.searchUnreadAnew();
    if (!settled) loadAroundReceipt();
    setJumps({ ...jumps, asked: jumps.made + 1 });
  }

  if (!unseen || under.answered) return undefined;
  return { count: settled ? Math.max(under.messages, counted) : 0, jumping: jumps.asked > jumps.made, jump };
}

/** By its time, so that neither a deletion nor the chat's new name is taken for news. */
export function latestMessageAt(rows: readonly TimelineEvent[]): number {
  return rows.findLast((row) => row.stateKey === undefined && !isRequestAnswerRow(row))?.timestamp ?? Infinity;
}

function useIsMarkerUnseen(controller: ListController, markerId: string | undefined): boolean {
  const [unseenId, setUnseenId] = useState<string>();
  const seenId = useRef<string>(undefined);
  useLayoutEffect(() => {
    const scroller = controller.view()?.scroller;
    const marker = markerId && markerId !== seenId.current ? findMarker(controller) : undefined;
    if (!scroller || !marker) return;
    const note = (inView: boolean) => {
      if (inView) seenId.current = markerId;
      else controller.store.setState({ ledToUnread: 0 });
      setUnseenId(seenId.current === markerId ? undefined : markerId);
    };
    // The observer answers only after the paint, and the button takes room under the last row.
    note(isInView(scroller, marker));
    const watch = new IntersectionObserver((entries) => note(entries.some((entry) => entry.isIntersecting)), {
      root: scroller,
    });
    watch.observe(marker);
    return () => {
      watch.disconnect();
      controller.store.setState({ ledToUnread: 0 });
    };
  }, [controller, markerId]);
  return markerId !== undefined && markerId === unseenId;
}

/** In one visit: the list's count falls to zero with the first receipt, long before the user has read it all. */
function useLargestUnreadCount(roomId: string, returnedAt?: number): number {
  const count = useRoomsStore((state) => state.rooms[roomId]?.unreadCount ?? 0);
  const [largest, setLargest] = useState({ count, returnedAt });
  if (count > largest.count || returnedAt !== largest.returnedAt) setLargest({ count, returnedAt });
  return largest.count;
}

import { watchFolds } from "../../../app/ui/foldChange.ts";
import { isInView } from "../../../messages/list/scrolling/rowElements.ts";
import { INTENT_IDLE_MS, SCROLL_INTENT_PX } from "../../../messages/list/scrolling/scrollIntent.ts";

/** Within this distance of the bottom the view follows new replies. */
const STICK_PX = 80;

/** The ways on that are worth a button now. */
export interface ScrollOffer {
  unread: boolean;
  first: boolean;
  latest: boolean;
}

export type ThreadScroll = ReturnType<typeof watchThreadScroll>;

/** The scrolling of an open thread, which begins at its latest reply and stays there until the user leaves it. */
export function watchThreadScroll(area: HTMLElement, onOffer: (offer: ScrollOffer) => void) {
  let sticks = true;
  let lastTop = area.scrollTop;
  /** Pixels scrolled in one direction, downwards if positive. */
  let run = 0;
  let idle: ReturnType<typeof setTimeout> | undefined;
  let unreadId: string | undefined;
  let seenUnreadId: string | undefined;
  /** The view was brought to the first unread reply, and stays there while rows change their height. */
  let keepsToUnread = false;

  const below = () => area.scrollHeight - area.scrollTop - area.clientHeight;
  const unreadRow = () => unreadId && area.querySelector(`[data-event-id="${CSS.escape(unreadId)}"]`);

  function updateOffer(): void {
    const far = Math.max(STICK_PX, area.clientHeight / 2);
    const row = unreadRow();
    if (row && isInView(area, row)) seenUnreadId = unreadId;
    onOffer({
      unread: Boolean(row) && seenUnreadId !== unreadId,
      first: run <= -SCROLL_INTENT_PX && area.scrollTop > far,
      latest: run >= SCROLL_INTENT_PX && below() > far,
    });
  }

  /** Also before the browser tells of it, so that a row that grows meanwhile doesn't undo the movement. */
  function takeMovement(): void {
    const moved = area.scrollTop - lastTop;
    if (moved === 0) return;
    lastTop = area.scrollTop;
    const contentShrank = moved < 0 && below() < 1;
    keepsToUnread &&= contentShrank;
    run = Math.sign(moved) === Math.sign(run) ? run + moved : moved;
    sticks = below() <= STICK_PX || (sticks && moved > 0);
    clearTimeout(idle);
    idle = setTimeout(() => {
      run = 0;
      updateOffer();
    }, INTENT_IDLE_MS);
  }

  /** The view's own movements say nothing about where the user is heading. */
  function moveTo(top: number): void {
    area.scrollTop = top;
    lastTop = area.scrollTop;
    sticks = below() <= STICK_PX;
  }

  function moveToUnread(): void {
    const row = unreadRow();
    if (row) moveTo(area.scrollTop + row.getBoundingClientRect().top - area.getBoundingClientRect().top);
  }

  function keepPlace(): void {
    takeMovement();
    if (keepsToUnread) moveToUnread();
    else if (sticks) moveTo(area.scrollHeight);
    updateOffer();
  }

  function glideTo(top: number): void {
    area.scrollTo({ top, behavior: matchMedia("(prefers-reduced-motion: reduce)").matches ? "auto" : "smooth" });
  }

  function onScroll(): void {
    takeMovement();
    updateOffer();
  }

  const sizes = new ResizeObserver(keepPlace);
  for (const element of [area, ...area.children]) sizes.observe(element);
  const stopped = new AbortController();
  area.addEventListener("scroll", onScroll, { passive: true, signal: stopped.signal });
  // Who opens a long reply reads on from where it was cut off.
  watchFolds(area, (_, shrinksBy) => (sticks &&= shrinksBy > 0), stopped.signal);

  return {
    /** After a new last reply. The user's own brings the view along from wherever it is. */
    followReply(isOwn: boolean): void {
      keepsToUnread &&= !isOwn && !sticks;
      if (isOwn) moveTo(area.scrollHeight);
      keepPlace();
    },
    setFirstUnread(eventId: string | undefined): void {
      unreadId = eventId;
      updateOffer();
    },
    toUnread(): void {
      if (!unreadRow()) return;
      keepsToUnread = true;
      moveToUnread();
      seenUnreadId = unreadId;
      updateOffer();
    },
    toFirst: () => glideTo(0),
    toLatest: () => glideTo(area.scrollHeight),
    stop(): void {
      clearTimeout(idle);
      sizes.disconnect();
      stopped.abort();
    },
  };
}

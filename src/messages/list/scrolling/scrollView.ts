import { watchFolds } from "../../../app/ui/foldChange.ts";
import {
  findRowElement,
  firstRowInView,
  lastRowElement,
  lastRowInView,
  type ListElements,
  offsetOfRow,
} from "./rowElements.ts";
import { searchSavedPlace } from "./savedPlaceSearch.ts";
import { watchForStrayMoves } from "./scrollDiagnostics.ts";
import { watchScrollIntent } from "./scrollIntent.ts";
import { scrollPlaces } from "./scrollPlaces.ts";
import { ScrollPosition } from "./scrollPosition.ts";
import { watchTouches } from "./watchTouches.ts";

const OLDER_ZONE_PX = 200;
const TOUCH_LASTS_MS = 1500;
/** Scroll events this close together are one movement: a flung list runs on long after the touch. */
const SAME_SCROLL_MS = 250;
/** Telling of the last row seen redraws the chat around the list: too much for every frame of a scroll. */
const LOOK_EVERY_MS = 150;
const HOLD_PLACE_MS = 3000;
const HOLD_JUMP_MS = 5000;
const HOLD_FOLD_MS = 1000;

interface ScrollViewOwner {
  roomId: string;
  circumstances(): { rows: number; loading: boolean };
  onChange(
    state: { atLatest: boolean } | { headsForLatest: boolean } | { firstSeen: string | null; lastSeen: string | null },
  ): void;
  /** The user has come to the top. */
  onWantsOlder(): void;
}

export type ScrollView = ReturnType<typeof openScrollView>;

/** The scrolling box of a chat, from its first rows on: where it opens, and what it does when it is scrolled. */
export function openScrollView(list: ListElements, owner: ScrollViewOwner) {
  const { scroller } = list;
  const { roomId, onChange } = owner;
  const diagnostics = watchForStrayMoves(list, owner.circumstances);
  const position = new ScrollPosition(list, {
    onStickChange: (atLatest) => onChange({ atLatest }),
    onMove: diagnostics.logMove,
  });
  const intent = watchScrollIntent((headsForLatest) => onChange({ headsForLatest }));
  const savedPlace = searchSavedPlace(scrollPlaces.get(roomId));
  let touchedAt = -Infinity;
  let scrolledByUserAt = -Infinity;
  /** How high the content was when the list began to glide to its end. */
  let glidesOver: number | undefined;
  let lastRow: Element | null | undefined;
  let frame = 0;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  function touch(): void {
    touchedAt = performance.now();
    glidesOver = undefined;
    savedPlace.drop();
    diagnostics.touched();
  }

  function lookAround(): void {
    clearTimeout(nextLook);
    nextLook = undefined;
    onChange({ firstSeen: firstRowInView(list), lastSeen: lastRowInView(list) });
    diagnostics.checkJump();
  }

  function lookSoon(): void {
    // What a glide passes isn't being read.
    if (glidesOver === undefined) nextLook ??= setTimeout(lookAround, LOOK_EVERY_MS);
  }

  function onScroll(): void {
    const rowsStayed = position.isMeasured;
    const moved = position.takeMovement();
    // No hand is on the list when the browser's search brings a hit into view, or a screen reader what it reads.
    if (rowsStayed && Math.abs(moved) > 1 && glidesOver === undefined) touch();
    if (moved !== 0) onMoved(moved);
    lookSoon();
  }

  function rememberPlace(): void {
    if (position.isNearLatest) scrollPlaces.delete(roomId);
    else if (position.anchor) scrollPlaces.set(roomId, position.anchor);
  }

  function onMoved(pixels: number): void {
    const now = performance.now();
    const byUser = pressed() || now - touchedAt < TOUCH_LASTS_MS || now - scrolledByUserAt < SAME_SCROLL_MS;
    const near = position.isNearLatest;
    if (near) glidesOver = undefined;
    if (position.follows && !near && !byUser) {
      diagnostics.leftLatest(position.below);
      return position.keep();
    }
    position.stayHere();
    if (byUser) {
      scrolledByUserAt = now;
      rememberPlace();
    }
    if (near) intent.end();
    else if (byUser && Math.abs(pixels) > 2)
      intent.moved(pixels, { below: position.below, height: scroller.clientHeight });
    if (pixels < 0 && position.below > 1 && scroller.scrollTop < OLDER_ZONE_PX) owner.onWantsOlder();
  }

  function keepStill(): void {
    // The browser glides to where the end was.
    if (glidesOver !== undefined && glidesOver !== scroller.scrollHeight) return jumpToLatest();
    // The user may have scrolled away a moment ago, and the event is still to come.
    const moved = position.follows ? position.takeMovement() : 0;
    if (moved !== 0) onMoved(moved);
    position.keep();
  }

  /** Before the browser paints. */
  function rowsChanged(): void {
    const { rows, loading } = owner.circumstances();
    const place = savedPlace.takeIfFound((id) => findRowElement(list.rows, id) !== undefined);
    if (lastRowElement(list.rows) !== lastRow) position.rowAppended();
    lastRow = lastRowElement(list.rows);
    if (place) position.hold(place, HOLD_PLACE_MS);
    else keepStill();
    diagnostics.logMove(`rows ${rows}${loading ? " loading" : ""}`);
    cancelAnimationFrame(frame);
    // A look leads to a drawing: during a scroll, the two would call each other up in every frame.
    if (performance.now() - scrolledByUserAt < SAME_SCROLL_MS) lookSoon();
    else frame = requestAnimationFrame(lookAround);
  }

  function showInCentre(row: Element, id: string): void {
    savedPlace.drop();
    diagnostics.watchJump(id);
    diagnostics.logMove("focus");
    const offset = Math.max(0, (scroller.clientHeight - row.getBoundingClientRect().height) / 2);
    position.hold({ id, offset, others: [] }, HOLD_JUMP_MS);
    // Near either end the centre is out of reach, and rows that come later shall not pull the message there.
    position.hold({ id, offset: offsetOfRow(list, id) ?? offset, others: [] }, HOLD_JUMP_MS);
    rememberPlace();
  }

  function showAtTop(element: Element): void {
    position.keep();
    scroller.scrollTop += element.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
    position.stayHere();
    rememberPlace();
  }

  /** An opened message goes on from where it was cut off; a closed one keeps its button under the pointer. */
  function keepFoldInView(fold: Element, shrinksBy: number): void {
    const id = fold.closest("[data-event-id]")?.getAttribute("data-event-id") ?? "";
    const offset = offsetOfRow(list, id);
    if (offset !== undefined) position.hold({ id, offset: offset + shrinksBy, others: [] }, HOLD_FOLD_MS);
  }

  function jumpToLatest(): void {
    touch();
    scrollPlaces.delete(roomId);
    scroller.scrollTop = scroller.scrollHeight;
    position.stayHere();
  }

  function scrollToLatest(): void {
    // Rows that are drawn on the way would move the end and stop a glide short of it.
    if (list.rows.querySelector(".row-to-come")) return jumpToLatest();
    touch();
    scrollPlaces.delete(roomId);
    const calm = matchMedia("(prefers-reduced-motion: reduce)").matches;
    glidesOver = scroller.scrollHeight;
    scroller.scrollTo({ top: scroller.scrollHeight, behavior: calm ? "auto" : "smooth" });
  }

  const closing = new AbortController();
  const sizes = new ResizeObserver(keepStill);
  for (const element of [scroller, ...scroller.children]) sizes.observe(element);
  scroller.addEventListener("scroll", onScroll, { passive: true, signal: closing.signal });
  const pressed = watchTouches(scroller, { onTouch: touch, onPullAtTop: owner.onWantsOlder }, closing.signal);
  watchFolds(scroller, keepFoldInView, closing.signal);

  function close(): void {
    closing.abort();
    sizes.disconnect();
    cancelAnimationFrame(frame);
    clearTimeout(nextLook);
    intent.end();
  }

  const isNearTop = () => scroller.clientHeight > 0 && scroller.scrollTop <= OLDER_ZONE_PX;
  const { logMove } = diagnostics;
  return {
    ...list,
    position,
    savedPlace,
    logMove,
    isNearTop,
    touch,
    rowsChanged,
    showInCentre,
    showAtTop,
    jumpToLatest,
    scrollToLatest,
    close,
  };
}

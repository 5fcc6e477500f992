/*
 * Gathers the events of a gesture into a single zoom change for the host. Pinch and wheel share
 * the pending scale, which is relative to the host's zoom; commit takes it, removes the stretch
 * and reports the result. A pinch ends when fewer than two fingers are left, the wheel after 200
 * ms without an event. The returned function also drops a wheel gesture that is still waiting.
 */
import { clampPdfZoom } from "./pdfZoom.ts";
import type { Point } from "./zoomAnchor.ts";

const WHEEL_DIVISOR = 100;
const WHEEL_COMMIT_MS = 200;
const SMALLEST_CHANGE = 0.01;

interface GestureHost {
  zoom(): number;
  commit(zoom: number, around: Point): void;
}

/** A pinch, or the wheel with the control key, only stretches the column; the pages are drawn anew when it has ended. */
export function listenForPdfGestures(scroller: HTMLElement, column: HTMLElement, host: GestureHost): () => void {
  let pending: { scale: number; point: Point } | undefined;
  let startDistance = 0;
  let wheelTimer: number | undefined;

  function preview(wanted: number, point: Point): void {
    // The limits hold for the resulting zoom, not for the factor: at zoom 3, a wanted factor of 2
    // is cut to 4 / 3.
    const scale = clampPdfZoom(host.zoom() * wanted) / host.zoom();
    pending = { scale, point };
    // By offsets: the column's own rectangle is the stretched one.
    const { left, top } = scroller.getBoundingClientRect();
    // The origin is a spot in the unstretched column. A point 300 px below the scroller's top,
    // scrolled by 1000, with the column at offset 20, gives y = 1280.
    const x = point.x - left + scroller.scrollLeft - column.offsetLeft;
    const y = point.y - top + scroller.scrollTop - column.offsetTop;
    Object.assign(column.style, { transformOrigin: `${x}px ${y}px`, transform: `scale(${scale})` });
  }

  function commit(): void {
    // Taken and reset first, so that the next gesture starts from a scale of 1 again. A change of
    // 1% or less is dropped.
    const gesture = pending;
    pending = undefined;
    startDistance = 0;
    column.style.transform = "";
    if (gesture && Math.abs(gesture.scale - 1) > SMALLEST_CHANGE)
      host.commit(host.zoom() * gesture.scale, gesture.point);
  }

  function onTouchStart({ touches }: TouchEvent): void {
    // A third finger gives no pinch and keeps the old distance, so it doesn't end the gesture.
    startDistance = pinchOf(touches)?.distance ?? startDistance;
  }
  function onTouchMove(event: TouchEvent): void {
    const pinch = pinchOf(event.touches);
    if (!pinch || !startDistance) return;
    if (event.cancelable) event.preventDefault();
    preview(pinch.distance / startDistance, pinch.middle);
  }
  function onTouchEnd({ touches }: TouchEvent): void {
    if (startDistance && touches.length < 2) commit();
  }
  function onWheel(event: WheelEvent): void {
    if (!event.ctrlKey) return;
    event.preventDefault();
    // Wheel events multiply: two with a deltaY of -10 give about 1.22. As the pending scale is
    // already clamped, turning back at a limit takes effect at once.
    preview((pending?.scale ?? 1) * Math.exp(-event.deltaY / WHEEL_DIVISOR), { x: event.clientX, y: event.clientY });
    clearTimeout(wheelTimer);
    wheelTimer = window.setTimeout(commit, WHEEL_COMMIT_MS);
  }

  const listening = new AbortController();
  const { signal } = listening;
  scroller.addEventListener("touchstart", onTouchStart, { signal, passive: true });
  scroller.addEventListener("touchmove", onTouchMove, { signal, passive: false });
  scroller.addEventListener("touchend", onTouchEnd, { signal });
  scroller.addEventListener("touchcancel", onTouchEnd, { signal });
  // Not passive, as the browser would otherwise ignore preventDefault and zoom the whole page.
  scroller.addEventListener("wheel", onWheel, { signal, passive: false });
  return () => {
    listening.abort();
    clearTimeout(wheelTimer);
  };
}

function pinchOf(touches: TouchList): { middle: Point; distance: number } | undefined {
  const [one, other] = touches;
  if (!one || !other || touches.length > 2) return undefined;
  return {
    middle: { x: (one.clientX + other.clientX) / 2, y: (one.clientY + other.clientY) / 2 },
    distance: Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY),
  };
}

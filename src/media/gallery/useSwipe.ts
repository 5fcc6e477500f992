import { type PointerEvent, useEffect, useRef, useState } from "react";

const COMMIT_PX = 80;
const SLIDE_MS = 180;

/** Each is absent at its end of the row. */
export interface Neighbours {
  onPrevious?: () => void;
  onNext?: () => void;
}

/** Whether a finger that went so far over a stage so wide means to turn the page. */
const isSwipe = (dx: number, dy: number, width: number): boolean =>
  Math.abs(dx) > Math.min(COMMIT_PX, width / 4) && Math.abs(dy) < COMMIT_PX;

/** The stage follows a finger to the side, and slides out when that went far enough. A zoomed picture keeps the finger. */
export function useSwipe({ onPrevious, onNext }: Neighbours) {
  const [{ offset, slides }, setPlace] = useState({ offset: 0, slides: false });
  const start = useRef<{ x: number; y: number }>(undefined);
  const zoomed = useRef(false);
  const turning = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(turning.current), []);

  const neighbourTowards = (dx: number) => (dx < 0 ? onNext : onPrevious);
  const wayOf = ({ isPrimary, clientX, clientY }: PointerEvent) =>
    isPrimary && start.current ? { dx: clientX - start.current.x, dy: clientY - start.current.y } : undefined;

  function springBack(): void {
    start.current = undefined;
    setPlace({ offset: 0, slides: true });
  }

  const handlers = {
    onPointerDown({ isPrimary, pointerType, clientX, clientY }: PointerEvent) {
      if (!isPrimary || pointerType === "mouse" || zoomed.current) return;
      start.current = { x: clientX, y: clientY };
    },
    onPointerMove(event: PointerEvent) {
      const way = wayOf(event);
      if (!way || Math.abs(way.dy) > Math.abs(way.dx)) return;
      setPlace({ offset: neighbourTowards(way.dx) ? way.dx : way.dx / 3, slides: false });
    },
    onPointerCancel: springBack,
    onPointerUp(event: PointerEvent) {
      const way = wayOf(event);
      if (!way) return;
      const width = event.currentTarget.clientWidth;
      const turn = isSwipe(way.dx, way.dy, width) && neighbourTowards(way.dx);
      if (!turn) return springBack();
      start.current = undefined;
      setPlace({ offset: Math.sign(way.dx) * width, slides: true });
      clearTimeout(turning.current);
      turning.current = window.setTimeout(() => {
        setPlace({ offset: 0, slides: false });
        turn();
      }, SLIDE_MS);
    },
  };

  function setZoomed(now: boolean): void {
    zoomed.current = now;
    if (now && start.current) springBack();
  }

  const style = { transform: `translateX(${offset}px)`, transition: slides ? `transform ${SLIDE_MS}ms ease-out` : "" };
  return { handlers, style, setZoomed };
}

import { type DOMAttributes, useRef, useState } from "react";
import { haptics } from "../../app/native/haptics.ts";
import { IS_IOS, IS_NATIVE_APP } from "../../app/platform.ts";
import { isOutsideTarget } from "./isOutsideTarget.ts";

export const SWIPE_THRESHOLD_PX = 60;
const SWIPE_MAX_PX = 90;
const RESISTANCE = 0.3;
const DIRECTION_LOCK_PX = 10;
/** A swipe from there leads back to the chat list. */
const EDGE_ZONE_PX = 30;

interface Swipe {
  x: number;
  y: number;
  horizontal: boolean;
  armed: boolean;
}

/** Pulling a row to the right answers it. `offset` is how far the row is to be drawn from its place. */
export function useSwipeToReply(onReply: (() => void) | undefined): {
  offset: number;
  handlers?: DOMAttributes<HTMLElement>;
} {
  const [offset, setOffset] = useState(0);
  const swipe = useRef<Swipe>(undefined);
  if (!onReply || (IS_NATIVE_APP && !IS_IOS)) return { offset: 0 };

  function letGo(): void {
    swipe.current = undefined;
    setOffset(0);
  }

  const handlers: DOMAttributes<HTMLElement> = {
    onTouchStart(event) {
      letGo();
      const touch = event.touches[0];
      if (!touch || touch.clientX <= EDGE_ZONE_PX || isOutsideTarget(event) || movesSideways(event.target)) return;
      swipe.current = { x: touch.clientX, y: touch.clientY, horizontal: false, armed: false };
    },
    onTouchMove({ touches: { 0: touch } }) {
      const current = swipe.current;
      if (!current || !touch) return;
      const pull = Math.max(0, touch.clientX - current.x);
      current.horizontal ||= pull > DIRECTION_LOCK_PX && pull > Math.abs(touch.clientY - current.y);
      if (!current.horizontal) return;
      const armed = pull >= SWIPE_THRESHOLD_PX;
      if (armed && !current.armed) haptics.selectionChanged();
      current.armed = armed;
      setOffset(Math.min(pull, SWIPE_THRESHOLD_PX + (pull - SWIPE_THRESHOLD_PX) * RESISTANCE, SWIPE_MAX_PX));
    },
    onTouchEnd() {
      if (swipe.current?.armed) onReply();
      letGo();
    },
    onTouchCancel: letGo,
  };
  return { offset, handlers };
}

/** A voice note's position and a table scrolled to the side want the same movement for themselves. */
function movesSideways(target: EventTarget): boolean {
  if (!(target instanceof Element)) return false;
  return Boolean(target.closest('input, [role="slider"]') ?? target.closest(".table-box")?.scrollLeft);
}

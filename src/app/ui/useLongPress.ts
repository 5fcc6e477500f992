/*
 * Turns a held touch or a context menu event into a call of `onPress`. Pointer down starts a
 * timer; moving too far, leaving or lifting stops it. All elements share one press, so a new
 * pointer down replaces the one before.
 */
import { type DOMAttributes, useEffect, useRef } from "react";
import { swallowNextClick } from "./swallowNextClick.ts";

const LONG_PRESS_DELAY_MS = 500;
const LONG_PRESS_SLOP_PX = 10;

interface Press {
  x: number;
  y: number;
  timer?: number;
  fired?: boolean;
}

/** A long touch or a right click on one of several elements. Gives the handlers of each. */
export function useLongPress(
  onPress: (id: string, element: HTMLElement) => void,
): (id: string) => DOMAttributes<HTMLElement> {
  /** While a finger is down. */
  const press = useRef<Press>(undefined);
  const cancel = () => clearTimeout(press.current?.timer);
  useEffect(() => () => clearTimeout(press.current?.timer), []);

  return (id) => {
    function fire(element: HTMLElement): void {
      cancel();
      // Kept until the finger lifts, so that `onPointerUp` can tell a long press from a tap. A
      // mouse has no press to mark.
      if (press.current) press.current.fired = true;
      onPress(id, element);
    }
    return {
      onPointerDown({ pointerType, clientX: x, clientY: y, currentTarget }) {
        cancel();
        press.current = undefined;
        if (pointerType === "mouse") return;
        press.current = { x, y, timer: window.setTimeout(() => fire(currentTarget), LONG_PRESS_DELAY_MS) };
      },
      onPointerMove({ clientX, clientY }) {
        // Without a press the distance is 0. From (100, 100) to (106, 108) is exactly 10 px, which
        // still counts as holding.
        const { x, y } = press.current ?? { x: clientX, y: clientY };
        if (Math.hypot(clientX - x, clientY - y) > LONG_PRESS_SLOP_PX) cancel();
      },
      onPointerUp() {
        cancel();
        if (press.current?.fired) swallowNextClick();
        press.current = undefined;
      },
      onPointerLeave: cancel,
      onPointerCancel: cancel,
      onContextMenu(event) {
        event.preventDefault();
        fire(event.currentTarget);
      },
    };
  };
}

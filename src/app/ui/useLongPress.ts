import { type DOMAttributes, useEffect, useRef } from "react";

const LONG_PRESS_DELAY_MS = 500;
const LONG_PRESS_SLOP_PX = 10;

interface LongPress {
  bind(id: string): DOMAttributes<HTMLElement>;
  /** Whether this click is only the end of a long press. */
  consumeClick(): boolean;
}

/** A long touch or a right click on one of several elements. */
export function useLongPress(onPress: (id: string, element: HTMLElement) => void): LongPress {
  const press = useRef<{ x: number; y: number; timer?: number; fired?: boolean }>({ x: 0, y: 0 });
  const cancel = () => clearTimeout(press.current.timer);
  useEffect(() => () => clearTimeout(press.current.timer), []);
  return {
    bind: (id) => ({
      onPointerDown({ pointerType, clientX: x, clientY: y, currentTarget }) {
        cancel();
        press.current = { x, y };
        if (pointerType === "mouse") return;
        press.current.timer = window.setTimeout(() => {
          press.current.fired = true;
          onPress(id, currentTarget);
        }, LONG_PRESS_DELAY_MS);
      },
      onPointerMove({ clientX, clientY }) {
        if (Math.hypot(clientX - press.current.x, clientY - press.current.y) > LONG_PRESS_SLOP_PX) cancel();
      },
      onPointerUp: cancel,
      onPointerLeave: cancel,
      onPointerCancel: cancel,
      onContextMenu(event) {
        event.preventDefault();
        cancel();
        onPress(id, event.currentTarget);
      },
    }),
    consumeClick() {
      const { fired = false } = press.current;
      press.current.fired = false;
      return fired;
    },
  };
}

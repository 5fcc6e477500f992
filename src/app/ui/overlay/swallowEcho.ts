import type { PointerEvent } from "react";
import { swallowNextClick } from "../swallowNextClick.ts";

/** The two halves of a double click are no further from each other, in time and on the screen. A finger strays more. */
const ECHO_MS = 300;
const ECHO_PX = 6;
const FINGER_ECHO_PX = 24;

let last = { x: 0, y: 0, time: -Infinity };

export function notePress({ clientX: x, clientY: y, timeStamp: time }: PointerEvent): void {
  last = { x, y, time };
}

/** For what closes under a press: the second half of a double click would go to whatever lay beneath, such as another chat. */
export function swallowEcho(): void {
  const { x, y, time } = last;
  const over = new AbortController();
  addEventListener(
    "pointerdown",
    (press) => {
      const reach = press.pointerType === "touch" ? FINGER_ECHO_PX : ECHO_PX;
      // By the presses' own times: a busy page hears of the second one late.
      const isEcho = press.timeStamp - time < ECHO_MS && Math.hypot(press.clientX - x, press.clientY - y) <= reach;
      if (!isEcho) return over.abort();
      press.preventDefault();
      press.stopPropagation();
      swallowNextClick();
    },
    { capture: true, signal: over.signal },
  );
}

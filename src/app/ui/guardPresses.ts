import type { MouseEvent, PointerEvent } from "react";

/** A press that follows another this soon was meant for what stood there before. */
const SAME_GESTURE_MS = 500;

interface Press {
  /** What the button said and meant then; empty beside a button. */
  meant: string;
  x: number;
  y: number;
  time: number;
  /** It may still become a click. */
  open: boolean;
  /** How many of the quick presses that it belongs to were held back. */
  heldBack: number;
}

/** The last press that counted. Its time moves on with those that are taken for its echo. */
let last: Press | undefined;

/**
 * Buttons come, go and change under a finger, and the browser clicks on whatever lies there when it lifts. With these
 * handlers on a button, or around several, a press counts only for what it began on, and not when it belongs to a double
 * click on another button that stood in the same place. `meaning` tells buttons apart that say the same; one whose own
 * words change has a `value`. Of the quick presses that follow, at most `most` are held back: who goes on pressing takes
 * apart what they have just picked, entry by entry. Anywhere else they may only be impatient.
 */
export function guardPresses(meaning = "", most = Infinity) {
  function read({ target }: { target: EventTarget }): { button: Element | null; meant: string } {
    const button = target instanceof Element ? target.closest("button") : null;
    if (!button) return { button, meant: "" };
    return { button, meant: `${button.value || (button.getAttribute("aria-label") ?? button.textContent)} ${meaning}` };
  }

  return {
    onPointerDownCapture(event: PointerEvent): void {
      const { button, meant } = read(event);
      const { clientX: x, clientY: y, timeStamp: time } = event;
      const before = last && time - last.time < SAME_GESTURE_MS && covers(button, last) ? last : undefined;
      if (before?.meant && before.meant !== meant && before.heldBack < most) {
        before.time = time;
        before.open = false;
        before.heldBack += 1;
        event.preventDefault();
        event.stopPropagation();
      } else {
        last = { meant, x, y, time, open: true, heldBack: before?.heldBack ?? 0 };
      }
    },
    onClickCapture(event: MouseEvent): void {
      // Keys and screen readers click without a press.
      if (event.detail === 0 || event.buttons !== 0) return;
      const counts = last?.open && last.meant === read(event).meant;
      // One that ended elsewhere did nothing: the next press means what is there by now.
      if (last?.open && !counts) last = undefined;
      else if (last) last.open = false;
      if (counts) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}

function covers(button: Element | null, { x, y }: Press): boolean {
  const place = button?.getBoundingClientRect();
  return place !== undefined && x >= place.left && x <= place.right && y >= place.top && y <= place.bottom;
}

import { type MouseEvent, type PointerEvent, type RefObject, useEffect, useRef, useState } from "react";
import { swallowNextClick } from "../../../app/ui/swallowNextClick.ts";

const LONG_PRESS_MS = 550;
/** A finger that has moved further doesn't press any more. */
const PRESS_SLACK_PX = 10;
const SWIPE_PX = 55;
/** From here on the finger scrolls. */
const SWIPE_DRIFT_PX = 25;

interface Touch {
  x: number;
  y: number;
  /** While it can still become a long press. */
  pressedAt?: number;
  timer?: ReturnType<typeof setTimeout>;
  /** It has been a long press or a swipe: the click at its end is no tap. */
  spent?: boolean;
}

/** A tap opens a row, a long press or a context click asks for its actions, a swipe uncovers the buttons in `frame`. */
export function useRowGestures(
  frame: RefObject<HTMLElement | null>,
  onOpen: () => void,
  onAction: (row: HTMLElement) => void,
) {
  const [swiped, setSwiped] = useState(false);
  const touch = useRef<Touch>(undefined);

  useEffect(() => () => clearTimeout(touch.current?.timer), []);
  useEffect(() => {
    if (!swiped) return undefined;
    const closeFromOutside = ({ target }: Event) => {
      if (!(target instanceof Node && frame.current?.contains(target))) setSwiped(false);
    };
    document.addEventListener("pointerdown", closeFromOutside, true);
    return () => document.removeEventListener("pointerdown", closeFromOutside, true);
  }, [swiped, frame]);

  function endPress(): void {
    clearTimeout(touch.current?.timer);
    if (touch.current) touch.current.pressedAt = undefined;
  }

  function endTouch(): void {
    endPress();
    touch.current = undefined;
  }

  function longPress(row: HTMLElement): void {
    endPress();
    if (touch.current) touch.current.spent = true;
    onAction(row);
  }

  const handlers = {
    onPointerDown({ pointerType, clientX, clientY, timeStamp, currentTarget: row }: PointerEvent<HTMLElement>) {
      endTouch();
      if (pointerType !== "touch") return;
      const timer = setTimeout(() => longPress(row), LONG_PRESS_MS);
      touch.current = { x: clientX, y: clientY, pressedAt: timeStamp, timer };
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (!touch.current) return;
      const right = clientX - touch.current.x;
      const drift = Math.abs(clientY - touch.current.y);
      if (Math.max(Math.abs(right), drift) > PRESS_SLACK_PX) endPress();
      if (drift >= SWIPE_DRIFT_PX || (swiped ? right : -right) <= SWIPE_PX) return;
      touch.current.spent = true;
      setSwiped(!swiped);
    },
    onPointerCancel: endTouch,
    onPointerUp({ timeStamp, currentTarget: row }: PointerEvent<HTMLElement>) {
      const pressedAt = touch.current?.pressedAt;
      // On a busy page the timer can come after the finger has left.
      if (pressedAt !== undefined && timeStamp - pressedAt >= LONG_PRESS_MS) longPress(row);
      if (touch.current?.spent) swallowNextClick();
      endTouch();
    },
    onClick() {
      if (swiped) setSwiped(false);
      else onOpen();
    },
    onContextMenu(event: MouseEvent<HTMLElement>) {
      event.preventDefault();
      longPress(event.currentTarget);
    },
  };
  return { swiped, closeButtons: () => setSwiped(false), handlers };
}

import { type PointerEvent, useEffect, useState } from "react";

/** Whoever rests on a row for longer isn't about to press it. */
const AIMING_MS = 30_000;
/** A flung list runs on after the finger, a tap becomes a click a moment after it, and many people click twice. */
const MOVING_MS = 500;

/** Whether somebody may be about to press a row: from a movement of the pointer over the list until it has clicked or leaves. */
export function useAiming() {
  const [aiming, setAiming] = useState(false);
  const [{ handlers, stop }] = useState(() => watchPointer(setAiming));
  useEffect(() => {
    // Who writes has turned away from the list, wherever the pointer lies.
    document.addEventListener("keydown", stop);
    return () => {
      document.removeEventListener("keydown", stop);
      stop();
    };
  }, [stop]);
  return { aiming, handlers };
}

const isTouch = ({ pointerType }: PointerEvent): boolean => pointerType === "touch";

function watchPointer(onChange: (aiming: boolean) => void) {
  let until = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function aimUntil(time: number): void {
    until = time;
    clearTimeout(timer);
    const left = time - performance.now();
    if (left > 0) timer = setTimeout(onChange, left, false);
    onChange(left > 0);
  }
  const aim = () => aimUntil(performance.now() + AIMING_MS);
  const moveOn = () => aimUntil(performance.now() + MOVING_MS);
  const stop = () => aimUntil(0);

  const handlers = {
    onPointerDown: aim,
    onPointerMove(event: PointerEvent) {
      // The browser also sends some when it is the rows that have moved.
      if (event.movementX !== 0 || event.movementY !== 0) aim();
    },
    onWheel: aim,
    onPointerUp: (event: PointerEvent) => void (isTouch(event) && moveOn()),
    onPointerCancel: moveOn,
    onPointerLeave: (event: PointerEvent) => void (isTouch(event) || stop()),
    onScroll: () => void (until < performance.now() + MOVING_MS && moveOn()),
    onClick: moveOn,
    onContextMenu: stop,
  };
  return { handlers, stop };
}

import type { ZoomGestures } from "./zoom.ts";

/** A trackpad's pinch arrives as a wheel with the control key, in much smaller steps. */
const WHEEL_DIVISOR = { pinch: 100, wheel: 400 };

const placeOf = ({ clientX, clientY }: PointerEvent) => ({ x: clientX, y: clientY });

/** Hands an element's pointers, wheel and pinches to the gestures. Answers how to stop that. */
export function listenForZoom(element: HTMLElement, gestures: ZoomGestures): () => void {
  const listening = new AbortController();
  // Not passive, as React's own listeners would be: the page itself must neither scroll nor zoom.
  const options = { signal: listening.signal, passive: false };
  const listen = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    handle: (event: HTMLElementEventMap[Type]) => void,
  ) => element.addEventListener(type, handle, options);

  listen("pointerdown", (event) => {
    element.setPointerCapture(event.pointerId);
    gestures.down(event.pointerId, placeOf(event));
  });
  listen("pointermove", (event) => gestures.move(event.pointerId, placeOf(event)));
  listen("pointerup", (event) => gestures.end(event.pointerId, event.timeStamp));
  listen("pointercancel", (event) => gestures.end(event.pointerId));
  listen("wheel", (event) => {
    event.preventDefault();
    gestures.scaleTo(gestures.scale() * Math.exp(-event.deltaY / WHEEL_DIVISOR[event.ctrlKey ? "pinch" : "wheel"]));
  });

  // Safari tells of a pinch by events of its own.
  let scaleAtStart = 1;
  function pinch(event: Event): void {
    event.preventDefault();
    if (event.type === "gesturestart") scaleAtStart = gestures.scale();
    if (event.type !== "gesturechange") return;
    gestures.scaleTo(scaleAtStart * ("scale" in event && typeof event.scale === "number" ? event.scale : 1));
  }
  for (const type of ["gesturestart", "gesturechange", "gestureend"]) element.addEventListener(type, pinch, options);

  return () => listening.abort();
}

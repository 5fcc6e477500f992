const NAVIGATION_KEYS = new Set(["PageUp", "PageDown", "ArrowUp", "ArrowDown", "Home", "End", " "]);
const CLOSE_KEYBOARD_PX = 12;
const PULL_PX = 24;

interface TouchListeners {
  onTouch(): void;
  /** The list stands at its top, and the user tries to go further. */
  onPullAtTop(): void;
}

/** Tells when the user has a hand on the list, by wheel, finger, pointer or key. The answer: is a pointer down? */
export function watchTouches(scroller: HTMLElement, listeners: TouchListeners, signal: AbortSignal): () => boolean {
  const { onTouch, onPullAtTop } = listeners;
  const options = { passive: true, signal };
  let dragStart: number | undefined;
  let pullStart = 0;
  let pressed = false;

  function onWheel(event: WheelEvent): void {
    onTouch();
    if (event.deltaY < 0 && scroller.scrollTop <= 1) onPullAtTop();
  }

  function onTouchStart(event: TouchEvent): void {
    onTouch();
    dragStart = pullStart = event.touches[0]?.clientY ?? 0;
  }

  function onTouchMove(event: TouchEvent): void {
    onTouch();
    const y = event.touches[0]?.clientY ?? 0;
    if (dragStart !== undefined && y - dragStart >= CLOSE_KEYBOARD_PX) {
      dragStart = undefined;
      if (document.activeElement instanceof HTMLTextAreaElement) document.activeElement.blur();
    }
    if (y - pullStart > PULL_PX && scroller.scrollTop <= 1) {
      pullStart = y;
      onPullAtTop();
    }
  }

  function onKeyDown({ key, target }: KeyboardEvent): void {
    const isTyping = target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea"));
    // The Tab key also leads out of a text box, into the list.
    if (key === "Tab" || (NAVIGATION_KEYS.has(key) && !isTyping)) onTouch();
  }

  function onPointerDown(): void {
    onTouch();
    pressed = true;
  }

  /** No browser tells of every release: of one on a scroll bar, only the next movement does. */
  function onPointer({ buttons }: PointerEvent): void {
    if (!pressed || buttons !== 0) return;
    onTouch();
    pressed = false;
  }

  scroller.addEventListener("wheel", onWheel, options);
  scroller.addEventListener("touchstart", onTouchStart, options);
  scroller.addEventListener("touchmove", onTouchMove, options);
  scroller.addEventListener("pointerdown", onPointerDown, options);
  for (const type of ["pointermove", "pointerup", "pointercancel"] as const) {
    document.addEventListener(type, onPointer, options);
  }
  document.addEventListener("keydown", onKeyDown, options);
  return () => pressed;
}

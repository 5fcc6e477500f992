import { type RefObject, useEffect, useEffectEvent } from "react";

/** Nobody gets from the keys to the frame, or from a press elsewhere, in less. */
const ON_THE_WAY_MS = 500;
const MOST_THEFTS = 3;
/** Somebody quick can look like a theft now and then. */
const FORGOTTEN_AFTER_MS = 10_000;

/**
 * A page in a frame can take the focus whenever it likes, and then reads what the user writes beside it. The focus goes back
 * to where it was taken from; a page that takes it again and again is to be ended.
 */
export function useOwnFocus(frame: RefObject<HTMLIFrameElement | null>, end: () => void): void {
  const endPage = useEffectEvent(end);

  useEffect(() => {
    const watch = new AbortController();
    const options = { capture: true, signal: watch.signal };
    let usedAt = -Infinity;
    let focused: EventTarget | null = document.activeElement;
    let thefts = 0;
    let stolenAt = -Infinity;

    window.addEventListener("pointerdown", ({ timeStamp }) => (usedAt = timeStamp), options);
    window.addEventListener(
      "keydown",
      ({ key, timeStamp }) => (usedAt = key === "Tab" ? -Infinity : timeStamp),
      options,
    );
    window.addEventListener("focusin", ({ target }) => target !== frame.current && (focused = target), options);
    window.addEventListener(
      "blur",
      ({ target, timeStamp }) => {
        const isTheft =
          target === window && document.activeElement === frame.current && timeStamp - usedAt < ON_THE_WAY_MS;
        if (!isTheft) return;
        thefts = timeStamp - stolenAt < FORGOTTEN_AFTER_MS ? thefts + 1 : 1;
        stolenAt = timeStamp;
        if (thefts >= MOST_THEFTS) endPage();
        // Within the event, the browser is still handing the keys over.
        setTimeout(() => focused instanceof HTMLElement && focused.focus({ preventScroll: true }));
      },
      options,
    );
    return () => watch.abort();
  }, [frame]);
}

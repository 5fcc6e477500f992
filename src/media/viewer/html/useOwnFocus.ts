import { type RefObject, useEffect, useEffectEvent } from "react";

const MOST_THEFTS = 3;
const FORGOTTEN_AFTER_MS = 10_000;

const isForWriting = (element: Element | null) => element?.matches("textarea, input, [contenteditable]") ?? false;

/**
 * A page in a frame can take the focus whenever it likes, and then reads what the user writes beside it. The focus goes back
 * to where it was taken from; a page that takes it again and again is to be ended.
 * Nothing tells of a press inside of a frame. So while the user writes, the frame lets the pointer through to its parent, which
 * must be as large and hold nothing else: who comes there with the pointer wants the page.
 */
export function useOwnFocus(frame: RefObject<HTMLIFrameElement | null>, end: () => void): void {
  const endPage = useEffectEvent(end);

  useEffect(() => {
    const watch = new AbortController();
    const options = { capture: true, signal: watch.signal };
    let isWanted = true;
    let focused: Element | null = null;
    let thefts = 0;
    let stolenAt = -Infinity;

    const want = (wanted: boolean) => {
      isWanted = wanted;
      if (frame.current) frame.current.style.pointerEvents = wanted ? "" : "none";
    };
    const noteFocus = (target: EventTarget | null) => {
      if (!(target instanceof Element) || target === frame.current) return;
      focused = target;
      if (isForWriting(target)) want(false);
    };
    const onPointer = ({ type, target }: Event) => {
      if (target === frame.current) return;
      const isThere = target === frame.current?.parentElement;
      if (isThere ? isWanted : !isForWriting(document.activeElement)) return;
      want(isThere);
      // Too quick for the page to get this press itself.
      if (isThere && type === "pointerdown") setTimeout(() => frame.current?.focus());
    };

    noteFocus(document.activeElement);
    window.addEventListener("focusin", ({ target }) => noteFocus(target), options);
    window.addEventListener("keydown", ({ key }) => want(key === "Tab"), options);
    for (const type of ["pointermove", "pointerdown", "wheel"]) window.addEventListener(type, onPointer, options);
    window.addEventListener(
      "blur",
      ({ target, timeStamp }) => {
        if (target !== window || isWanted) return;
        // Within the event, the browser is still handing the keys over. Firefox doesn't even say yet who gets them.
        setTimeout(() => {
          if (document.activeElement !== frame.current) return;
          thefts = timeStamp - stolenAt < FORGOTTEN_AFTER_MS ? thefts + 1 : 1;
          stolenAt = timeStamp;
          if (thefts >= MOST_THEFTS) endPage();
          if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
        });
      },
      options,
    );
    return () => watch.abort();
  }, [frame]);
}

/*
 * One effect listens for Escape on the window, the other moves the focus into the viewer and hands
 * it back when that goes.
 */
import { type RefObject, useEffect, useEffectEvent } from "react";

/** The viewer takes the focus while it is open, and Escape closes it unless the user is writing. */
export function useViewerKeys(viewer: RefObject<HTMLElement | null>, onClose: () => void): void {
  // The effect event calls the latest onClose, so the listener below is added only once.
  const close = useEffectEvent(onClose);

  useEffect(() => {
    function closeOnEscape({ key, defaultPrevented, target }: KeyboardEvent): void {
      const writing = target instanceof HTMLElement && (target.matches("input, textarea") || target.isContentEditable);
      if (key === "Escape" && !defaultPrevented && !writing) close();
    }
    window.addEventListener("keydown", closeOnEscape);
    return () => window.removeEventListener("keydown", closeOnEscape);
  }, []);

  useEffect(() => {
    const opener = document.activeElement;
    viewer.current?.focus({ preventScroll: true });
    return () => {
      // A focus that the user has moved elsewhere meanwhile stays there.
      const isLost = document.activeElement === document.body;
      if (isLost && opener instanceof HTMLButtonElement) opener.focus({ preventScroll: true });
    };
  }, [viewer]);
}

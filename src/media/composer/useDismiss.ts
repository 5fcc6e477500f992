import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { isComposingKey } from "./enterKey.ts";

/**
 * Closes a panel of a composer at Escape, at the phone's back button, and when the user turns to anything but `inside`
 * that composer. The panel gets the ref.
 */
export function useDismiss(inside: string, onClose: (byEscape: boolean) => void): RefObject<HTMLDivElement | null> {
  const panel = useRef<HTMLDivElement>(null);
  const close = useEffectEvent(onClose);
  useCloseOnBack(true, () => onClose(false));

  useEffect(() => {
    function closeOutside({ target }: Event): void {
      const kept = target instanceof Element ? target.closest(inside) : null;
      if (!kept || !panel.current?.closest(".composer")?.contains(kept)) close(false);
    }
    function closeOnEscape(event: KeyboardEvent): void {
      // A search field empties itself first.
      const clearsField = event.target instanceof HTMLInputElement && event.target.value !== "";
      if (event.key !== "Escape" || clearsField || isComposingKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
      close(true);
    }
    const open = new AbortController();
    addEventListener("pointerdown", closeOutside, { capture: true, signal: open.signal });
    addEventListener("focusin", closeOutside, { signal: open.signal });
    addEventListener("keydown", closeOnEscape, { capture: true, signal: open.signal });
    return () => open.abort();
  }, [inside]);
  return panel;
}

import { useEffect } from "react";

/** Whether keys go into a text. */
export function isTyping(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches("input, textarea"));
}

/** Tab leads into a dialog that has opened without taking the focus; by itself it would go on behind it. */
export function useTurnByTab(dialog: HTMLElement | null): void {
  useEffect(() => {
    if (!dialog) return undefined;
    const turn = (event: KeyboardEvent) => {
      if (event.key !== "Tab" || event.defaultPrevented || dialog.contains(document.activeElement)) return;
      event.preventDefault();
      dialog.focus({ preventScroll: true });
    };
    document.addEventListener("keydown", turn);
    return () => document.removeEventListener("keydown", turn);
  }, [dialog]);
}

import { useEffect, useState } from "react";

const CHECK_INTERVAL_MS = 300;

/** On the outermost element of whatever the tour itself shows. */
export const TOUR_MARK = { "data-tour": "" } as const;

/** Whether a dialog or a menu that isn't the tour's own is on the screen. */
export function isForeignDialogOpen(): boolean {
  const dialogs = document.querySelectorAll('[role="dialog"], [role="alertdialog"], [role="menu"]');
  return [...dialogs].some((dialog) => !dialog.closest("[data-tour]") && hasBox(dialog));
}

export function useForeignDialogOpen(active: boolean): boolean {
  const [open, setOpen] = useState(isForeignDialogOpen);
  useEffect(() => {
    if (!active) return;
    const check = () => setOpen(isForeignDialogOpen());
    check();
    const timer = setInterval(check, CHECK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [active]);
  return open;
}

export function hasBox(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0;
}

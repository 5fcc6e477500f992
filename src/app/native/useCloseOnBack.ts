import { useEffect, useLayoutEffect, useMemo, useRef } from "react";
import { addToCloseStack, nextPlace } from "./closeStack.ts";

/** While `open`, the phone's back gesture closes this panel before anything that opened earlier. */
export function useCloseOnBack(open: boolean, onClose: () => void): void {
  // Taken while rendering: a panel renders before the panels inside it, but its effects run after theirs.
  const openedAs = useMemo(() => (open ? nextPlace() : undefined), [open]);
  const latestClose = useRef(onClose);
  useLayoutEffect(() => {
    latestClose.current = onClose;
  });
  useEffect(() => {
    if (openedAs === undefined) return undefined;
    return addToCloseStack({ openedAs, close: () => latestClose.current() });
  }, [openedAs]);
}

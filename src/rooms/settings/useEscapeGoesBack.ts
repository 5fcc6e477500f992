import { useEffect, useEffectEvent } from "react";

/** On a subpage, Escape (and with it the phone's back button) leads back instead of closing the whole overlay. */
export function useEscapeGoesBack(onBack: () => void, onSubpage = true): void {
  const goBack = useEffectEvent(onBack);
  useEffect(() => {
    if (!onSubpage) return undefined;
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== "Escape" || event.isComposing || document.querySelectorAll('[role="dialog"]').length > 1)
        return;
      event.preventDefault();
      event.stopPropagation();
      goBack();
    };
    addEventListener("keydown", onKey, true);
    return () => removeEventListener("keydown", onKey, true);
  }, [onSubpage]);
}

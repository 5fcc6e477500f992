import { useEffect } from "react";
import { systemBarThemes } from "../../native/systemBarThemes.ts";
import { applyTheme } from "../theme/applyTheme.ts";
import { useThemeStore } from "../theme/themeStore.ts";

/** Turns the phone's system bars black for as long as a black screen shows. */
export function useCallBars(shown: boolean): void {
  useEffect(() => {
    if (!shown) return undefined;
    systemBarThemes.setCall();
    return () => applyTheme(useThemeStore.getState().mode);
  }, [shown]);
}

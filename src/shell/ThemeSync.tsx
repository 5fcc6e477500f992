import { useEffect } from "react";
import { applyTheme } from "../app/ui/theme/applyTheme.ts";
import { useThemeLoaded, useThemeStore } from "../app/ui/theme/themeStore.ts";

/** Puts the chosen theme into effect, and follows the system's while the choice is "auto". */
export function ThemeSync() {
  const mode = useThemeStore((state) => state.mode);
  // Until then the page keeps the theme that its first script found.
  const known = useThemeLoaded() || mode !== "auto";
  useEffect(() => {
    if (!known) return;
    applyTheme(mode);
    if (mode !== "auto") return;
    const scheme = matchMedia("(prefers-color-scheme: dark)");
    const follow = () => applyTheme("auto");
    scheme.addEventListener("change", follow);
    return () => scheme.removeEventListener("change", follow);
  }, [mode, known]);
  return null;
}

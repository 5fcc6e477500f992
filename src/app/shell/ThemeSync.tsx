import { useEffect } from "react";
import { applyTheme } from "../ui/theme/applyTheme.ts";
import { useThemeStore } from "../ui/theme/themeStore.ts";

/** Puts the chosen theme into effect, and follows the system's while the choice is "auto". */
export function ThemeSync() {
  const mode = useThemeStore((state) => state.mode);
  useEffect(() => {
    applyTheme(mode);
    if (mode !== "auto") return;
    const scheme = matchMedia("(prefers-color-scheme: dark)");
    const follow = () => applyTheme("auto");
    scheme.addEventListener("change", follow);
    return () => scheme.removeEventListener("change", follow);
  }, [mode]);
  return null;
}

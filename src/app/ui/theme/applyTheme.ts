import { systemBarThemes } from "../../native/systemBarThemes.ts";
import { isNativeApp } from "../../platform.ts";
import type { ThemeMode } from "./themeStore.ts";

/** Puts a theme into effect on the page and on the phone's system bars. */
export function applyTheme(mode: ThemeMode): void {
  const root = document.documentElement;
  console.info("[Theme] Applying", mode, root.className);
  const dark = mode === "dark" || (mode === "auto" && matchMedia("(prefers-color-scheme: dark)").matches);
  root.classList.toggle("dark", dark);
  console.info("[Theme] Applied", root.className, getComputedStyle(root).backgroundColor);
  if (!isNativeApp()) return;
  // The bars are named by their content: light text stands on dark bars.
  if (dark) systemBarThemes.setLight();
  else systemBarThemes.setDark();
  console.info("[Theme] Status bar synced with theme:", dark ? "light text" : "dark text");
}

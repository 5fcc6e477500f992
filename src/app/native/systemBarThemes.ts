import { isIOS, isNativeApp } from "../platform.ts";
import { type BarStyle, Keyboard, StatusBar, SystemBars } from "./plugins.ts";

const ignore = () => {};

function setBars(color: string, style: BarStyle, keyboardToo: boolean): void {
  if (!isNativeApp()) return;
  void SystemBars.setTheme({ color, dark: style === "DARK" }).catch(ignore);
  if (!isIOS()) return;
  void StatusBar.setStyle({ style }).catch(ignore);
  if (keyboardToo) void Keyboard.setStyle({ style }).catch(ignore);
}

/** The phone's system bars. `setLight` and `setDark` name the bars' content, not the theme behind it. */
export const systemBarThemes = {
  setCall: () => setBars("#000000", "DARK", false),
  setLight: () => setBars("#0f0f1a", "DARK", true),
  setDark: () => setBars("#ffffff", "LIGHT", true),
};

/*
 * Prepares the phone app's surroundings once per page and keeps the keyboard's height in CSS
 * variables for the styles to use. Outside the phone app it does nothing.
 */
import { isAndroid, isIOS, isNativeApp } from "../platform.ts";
import { goBack } from "./backButton.ts";
import { AppPlugin, Keyboard, StatusBar } from "./plugins.ts";
import { applyTextScale } from "./textScale.ts";

let started = false;

/** Fits the page into the phone app: bars, text size, back button, keyboard. Its listeners stay for the page's life. */
export async function initNativeShell(): Promise<void> {
  if (!isNativeApp() || started) return;
  // Set before the first await, so that a second call made meanwhile can't add the listeners
  // twice. It also stays set after a failure.
  started = true;
  // The steps run one after another: if one fails, those after it are skipped and the error is
  // only logged.
  try {
    if (isIOS()) {
      await StatusBar.setStyle({ style: "LIGHT" });
      applyTextScale();
      await AppPlugin.addListener("resume", applyTextScale);
    }
    if (isAndroid()) await AppPlugin.addListener("backButton", goBack);
    await Keyboard.addListener("keyboardWillShow", ({ keyboardHeight }) => makeRoomForKeyboard(keyboardHeight));
    await Keyboard.addListener("keyboardWillHide", takeBackKeyboardRoom);
    console.info("[NativeShell] Ready");
  } catch (error) {
    console.error("[NativeShell] Couldn't finish starting:", error);
  }
}

function makeRoomForKeyboard(height: number): void {
  document.body.classList.add("keyboard-visible");
  const { style } = document.documentElement;
  style.setProperty("--keyboard-height", `${height}px`);
  // Keeps its value when the keyboard hides, while `--keyboard-height` goes back to 0px.
  style.setProperty("--last-keyboard-height", `${height}px`);
}

function takeBackKeyboardRoom(): void {
  document.body.classList.remove("keyboard-visible");
  document.documentElement.style.setProperty("--keyboard-height", "0px");
}

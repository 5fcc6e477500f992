import { useEffect } from "react";
import { hideSplashScreen } from "../../app/native/hideSplashScreen.ts";

/** Draws nothing: once it is mounted, the first screen is too. */
export function SplashHider() {
  useEffect(hideSplashScreen, []);
  return null;
}

import { useEffect } from "react";

/** Less than this is a bar of the browser that came or went. */
const KEYBOARD_MIN_PX = 150;

/** Notes how high the phone's keyboard is, so that the emoji can take its place without the page moving. */
export function useKeyboardHeight(mobile: boolean): void {
  useEffect(() => {
    const viewport = mobile ? window.visualViewport : null;
    if (!viewport) return undefined;
    const measure = () => {
      const height = Math.round(innerHeight - viewport.height);
      if (height > KEYBOARD_MIN_PX) document.documentElement.style.setProperty("--last-keyboard-height", `${height}px`);
    };
    viewport.addEventListener("resize", measure);
    return () => viewport.removeEventListener("resize", measure);
  }, [mobile]);
}

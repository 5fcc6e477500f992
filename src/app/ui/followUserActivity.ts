import { IS_NATIVE_APP } from "../platform.ts";

const IDLE_AFTER_MS = 120_000;
const SIGNS = ["pointerdown", "pointermove", "keydown", "wheel", "touchstart"];

/** Tells whether somebody has been at the page lately. A phone locks its screen when nobody is. */
export function followUserActivity(tell: (isActive: boolean) => void): () => void {
  if (IS_NATIVE_APP) return () => {};
  const waitForIdle = () => setTimeout(tell, IDLE_AFTER_MS, false);
  let timer = waitForIdle();
  const onSign = () => {
    tell(true);
    clearTimeout(timer);
    timer = waitForIdle();
  };
  const listening = new AbortController();
  for (const sign of SIGNS) {
    window.addEventListener(sign, onSign, { capture: true, passive: true, signal: listening.signal });
  }
  return () => {
    clearTimeout(timer);
    listening.abort();
  };
}

import { useSyncExternalStore } from "react";

const WIDE_LAYOUT_QUERY = "(min-width: 960px)";

function watch(onChange: () => void): () => void {
  const query = matchMedia(WIDE_LAYOUT_QUERY);
  query.addEventListener("change", onChange);
  return () => query.removeEventListener("change", onChange);
}

/** Whether a signed-out screen has room for the brand panel beside the form. */
export function useWideLayout(): boolean {
  return useSyncExternalStore(watch, () => matchMedia(WIDE_LAYOUT_QUERY).matches);
}

/** Calls back whenever the page comes into view or the browser goes online; the answer ends that. */
export function onVisibleOrOnline(callback: () => void): () => void {
  const onVisibility = () => {
    if (document.visibilityState === "visible") callback();
  };
  document.addEventListener("visibilitychange", onVisibility);
  window.addEventListener("online", callback);
  return () => {
    document.removeEventListener("visibilitychange", onVisibility);
    window.removeEventListener("online", callback);
  };
}

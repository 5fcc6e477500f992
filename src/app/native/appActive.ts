import { AppPlugin } from "./plugins.ts";

/** Tells when the phone app goes to the background and when it comes back; the answer stops telling. */
export function onAppActiveChange(callback: (isActive: boolean) => void): () => void {
  const listener = AppPlugin.addListener("appStateChange", ({ isActive }) => callback(isActive));
  return () => void listener.then((handle) => handle.remove()).catch(() => {});
}

import { useEffect } from "react";
import { syncNotificationPermission } from "./permission.ts";

/** Follows what the user allows outside the app, while a view needs to know. */
export function useCurrentPermission(): void {
  useEffect(() => {
    const sync = () => void syncNotificationPermission();
    let ended = false;
    let watched: PermissionStatus | undefined;
    sync();
    window.addEventListener("focus", sync);
    document.addEventListener("visibilitychange", sync);
    // Not every browser tells of changes.
    navigator.permissions
      ?.query({ name: "notifications" })
      .then((status) => {
        if (ended) return;
        watched = status;
        watched.addEventListener("change", sync);
      })
      .catch(() => undefined);
    return () => {
      ended = true;
      window.removeEventListener("focus", sync);
      document.removeEventListener("visibilitychange", sync);
      watched?.removeEventListener("change", sync);
    };
  }, []);
}

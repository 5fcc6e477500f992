import type { MatrixClient } from "matrix-js-sdk";
import { Push } from "../../app/native/plugins.ts";
import { rewriteToServerEntry } from "../../app/native/serverEntry.ts";
import { IS_IOS } from "../../app/platform.ts";
import { onVisibleOrOnline } from "../../app/waiting/onVisibleOrOnline.ts";
import { syncPusher } from "../push/syncPusher.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { syncNotificationPermission } from "../settings/permission.ts";

/** Keeps the phone registered for pushes, or unregistered where the user wants no alerts. */
export function startPusher(client: MatrixClient): () => void {
  let ended = false;
  const accessToken = client.getAccessToken();
  if (IS_IOS && accessToken) {
    const homeserver = rewriteToServerEntry(client.getHomeserverUrl());
    // An older app reads no notifications by itself.
    Push.setSession({ homeserver, accessToken, userId: client.getUserId() ?? "" }).catch(() => undefined);
  }
  // A permission that isn't known yet looks like none, and would end the registration at each start.
  const permissionKnown = syncNotificationPermission();

  async function sync(token?: string, service?: string): Promise<void> {
    await permissionKnown;
    if (ended) return;
    try {
      await syncPusher(client, wantsAlerts(), token, service);
    } catch (error) {
      console.warn("[Push] Pusher sync failed:", error);
    }
  }

  void sync();
  const listener = Push.addListener("token", ({ token, service }) => void sync(token, service));
  const stops = [
    onVisibleOrOnline(() => void sync()),
    useNotificationSettingsStore.subscribe((now, before) => {
      if (wantsAlerts(now) !== wantsAlerts(before)) void sync();
    }),
  ];
  return () => {
    ended = true;
    void listener.then((handle) => handle.remove());
    for (const stop of stops) stop();
  };
}

function wantsAlerts({ enabled, permission } = useNotificationSettingsStore.getState()): boolean {
  return enabled && permission === "granted";
}

import { useCallback, useEffect, useRef } from "react";
import { useLocation, useNavigate } from "react-router";
import { getClient } from "../app/client/clientState.ts";
import { chatPath, roomIdOfPath } from "../app/links/chatPath.ts";
import { useSettingsDialogStore } from "../app/links/settingsDialogStore.ts";
import { Push } from "../app/native/plugins.ts";
import { hasNativeNotifications } from "../app/platform.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { isRecord } from "../app/values/isRecord.ts";
import { startLater } from "../app/waiting/startLater.ts";
import { syncNotificationPermission } from "./settings/permission.ts";

type GoTo = (path: string) => void;

/** Everything about alerts that runs while somebody is signed in. What only a phone needs loads only there. */
export function useNotifications(): void {
  const goTo = useSteadyNavigate();
  useEffect(() => void syncNotificationPermission(), []);
  useEffect(() => followWorkerClicks(goTo), [goTo]);
  useAlertsOfOpenApp(goTo);
  useAccountRules();
  usePhone(goTo);
}

/** Has the server decide as the user wants, for phones and for other devices. */
function useAccountRules(): void {
  const ready = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = getClient();
    if (!ready || !client) return undefined;
    return startLater(async () => {
      const { startAccountRules } = await import("./rules/startAccountRules.ts");
      return () => startAccountRules(client);
    });
  }, [ready]);
}

function useAlertsOfOpenApp(goTo: GoTo): void {
  const ready = useSessionStore((state) => state.clientReady && state.cryptoReady);
  useEffect(() => {
    const client = getClient();
    if (!ready || !client) return undefined;
    return startLater(async () => {
      const { startInAppAlerts } = await import("./local/inAppAlerts.ts");
      return () => startInAppAlerts(client, (roomId) => goTo(chatPath(roomId)));
    });
  }, [ready, goTo]);
}

function usePhone(goTo: GoTo): void {
  const roomId = roomIdOfPath(useLocation().pathname);
  const ready = useSessionStore((state) => state.clientReady);
  const cryptoReady = useSessionStore((state) => state.cryptoReady);
  useEffect(() => {
    if (!hasNativeNotifications) return undefined;
    return startLater(async () => {
      const { startPhoneSide } = await import("./phone/phoneSide.ts");
      return () => startPhoneSide(goTo);
    });
  }, [goTo]);
  useEffect(() => {
    const client = getClient();
    if (!hasNativeNotifications || !ready || !client) return undefined;
    return startLater(async () => {
      const { startPusher } = await import("./phone/pusher.ts");
      return () => startPusher(client);
    });
  }, [ready]);
  useEffect(() => {
    const client = getClient();
    if (!hasNativeNotifications || !cryptoReady || !client) return undefined;
    return startLater(async () => {
      const { startAlertKeys } = await import("./push/alertKeys.ts");
      return () => startAlertKeys(client);
    });
  }, [cryptoReady]);
  useEffect(() => {
    // The phone shows nothing for the chat that the user is looking at.
    if (hasNativeNotifications) Push.setActiveRoom({ roomId: roomId ?? null }).catch(() => undefined);
  }, [roomId]);
}

/** A tap on a notification that the service worker showed. */
function followWorkerClicks(goTo: GoTo): () => void {
  const onMessage = ({ data }: MessageEvent<unknown>) => {
    if (!isRecord(data) || data.type !== "notification-click" || typeof data.roomId !== "string" || !data.roomId)
      return;
    console.info("[Notifications] SW notification clicked, navigating to:", data.roomId);
    goTo(chatPath(data.roomId, typeof data.eventId === "string" ? data.eventId : undefined));
  };
  const { serviceWorker } = navigator;
  serviceWorker?.addEventListener("message", onMessage);
  return () => serviceWorker?.removeEventListener("message", onMessage);
}

/** To a chat, from under the settings. The router's own function is a new one after each navigation. */
function useSteadyNavigate(): GoTo {
  const navigate = useNavigate();
  const latest = useRef(navigate);
  useEffect(() => {
    latest.current = navigate;
  }, [navigate]);
  return useCallback((path) => {
    const { open, askFirst, close } = useSettingsDialogStore.getState();
    const go = () => {
      close();
      void latest.current(path);
    };
    if (open && askFirst) askFirst(go);
    else go();
  }, []);
}

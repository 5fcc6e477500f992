import { Push } from "../../app/native/plugins.ts";
import { hasNativeNotifications } from "../../app/platform.ts";
import { translate } from "../../text/translate.ts";
import { nativePushState } from "../push/nativePushState.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { isNotificationSupported } from "../settings/permission.ts";
import { playNotificationSound } from "./alertSound.ts";

export interface LocalAlert {
  title: string;
  body: string;
  icon?: string;
  /** An alert replaces an earlier one of its tag. Without it, the room is the tag. */
  tag?: string;
  roomId?: string;
  eventId?: string;
  /** Answers to give right in the notification, which only the phone offers. */
  actions?: { title: string; answer: string }[];
  onClick?: () => void;
}

/** Not every browser has it, so the types leave it out. */
interface AlertOptions extends NotificationOptions {
  renotify: boolean;
}

const DEFAULT_ICON = "/icons/icon-192x192.png";
/** Many chats alert at once when a laptop wakes. One sound says it. */
const SOUND_REST_MS = 2000;

let soundedAt = -Infinity;

/** Shows an alert as the user's settings allow. One that can't be shown is no reason to disturb anything else. */
export async function showNotification(alert: LocalAlert): Promise<void> {
  const { enabled, showMessagePreview } = useNotificationSettingsStore.getState();
  if (!enabled) return;
  if (!isNotificationSupported()) {
    console.info("[Notifications] Not supported in this browser");
    return;
  }
  const body = showMessagePreview ? alert.body : translate("auth.notification.newMessage");
  if (hasNativeNotifications)
    await showOnPhone({ ...alert, body, actions: showMessagePreview ? alert.actions : undefined });
  else await showInBrowser({ ...alert, body, tag: alert.tag ?? alert.roomId });
}

async function showOnPhone({ title, body, roomId = "", eventId, actions }: LocalAlert): Promise<void> {
  if (nativePushState.permission !== "granted") return;
  try {
    await Push.show({ title, body, roomId, eventId, actions });
  } catch (error) {
    console.warn("[Notifications] Native show failed:", error);
  }
}

async function showInBrowser({ title, body, icon, tag = "", roomId, eventId, onClick }: LocalAlert): Promise<void> {
  if (Notification.permission !== "granted") {
    console.info("[Notifications] Permission not granted");
    return;
  }
  const now = performance.now();
  const silent = now - soundedAt < SOUND_REST_MS;
  if (!silent) soundedAt = now;
  // Without a word for it, a system may replace an earlier alert in silence.
  const options = { body, icon: icon ?? DEFAULT_ICON, tag, renotify: tag !== "", silent, data: { roomId, eventId } };
  if (!(await showThroughWorker(title, options))) showBrowserNotification(title, options, onClick);
  if (!silent) playNotificationSound();
}

/** The worker's notifications outlast the page, and are the only ones that some browsers know. */
async function showThroughWorker(title: string, options: AlertOptions): Promise<boolean> {
  if (!navigator.serviceWorker?.controller) return false;
  try {
    const worker = await navigator.serviceWorker.ready;
    await worker.showNotification(title, options);
    console.info("[Notifications] Shown via Service Worker");
    return true;
  } catch (error) {
    console.warn("[Notifications] Service Worker notification failed:", error);
    return false;
  }
}

function showBrowserNotification(title: string, options: AlertOptions, onClick?: () => void): void {
  try {
    const notification = new Notification(title, options);
    notification.addEventListener("click", () => {
      window.focus();
      notification.close();
      onClick?.();
    });
    console.info("[Notifications] Shown via Notification API");
  } catch (error) {
    console.warn("[Notifications] Regular notification failed:", error);
  }
}

/*
 * Closes a clicked notification and takes the user to its chat, by a message to a window that is
 * already open or by the address of a new one.
 */
import { isRecord } from "../app/values/isRecord.ts";
import type { NotificationClickMessage } from "./protocol.ts";
import { worker } from "./scope.ts";

/**
 * Empty strings count as missing, like values of another type.
 */
const textOf = (value: unknown): string | undefined => (typeof value === "string" && value ? value : undefined);

/** Brings the app to the front and tells it which chat to open, or opens it there. */
export async function openNotification(notification: Notification): Promise<void> {
  console.info("[SW] Notification clicked:", notification.tag);
  notification.close();
  const data: unknown = notification.data;
  const roomId = isRecord(data) ? textOf(data.roomId) : undefined;
  const eventId = isRecord(data) ? textOf(data.eventId) : undefined;

  // Windows that this worker doesn't control yet count too; otherwise a second one could open
  // beside them.
  const windows = await worker.clients.matchAll({ type: "window", includeUncontrolled: true });
  const open = windows.find((window) => "focus" in window);
  if (open) {
    const focused = await open.focus();
    // Without a room the window is only brought to the front.
    const message: NotificationClickMessage | undefined = roomId
      ? { type: "notification-click", roomId, eventId }
      : undefined;
    if (message) focused.postMessage(message);
    return;
  }
  const event = eventId ? `?event=${encodeURIComponent(eventId)}` : "";
  await worker.clients.openWindow(roomId ? `/chats/${roomId}${event}` : "/chats");
}

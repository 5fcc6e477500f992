import { withTimeout } from "../../app/waiting/withTimeout.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";

type Rooms = ReturnType<typeof useRoomsStore.getState>["rooms"];

/** Takes the alerts off the screen, where they say what was written. Those of the phone app are the phone's own. */
export const closeAlerts = (): Promise<void> => withTimeout(closeThose(), 2_000, "Closing the alerts");

/** An alert goes once its chat has been read, here or on another device. */
export function closeAlertsOfReadChats(): () => void {
  closeRead(useRoomsStore.getState().rooms, {});
  return useRoomsStore.subscribe(({ rooms }, { rooms: before }) => {
    if (rooms !== before) closeRead(rooms, before);
  });
}

function closeRead(rooms: Rooms, before: Rooms): void {
  const read = Object.keys(rooms).filter((id) => rooms[id]?.unreadCount === 0 && before[id]?.unreadCount !== 0);
  if (read.length > 0) void closeThose(({ tag }) => read.includes(tag)).catch(() => undefined);
}

async function closeThose(isMeant: (alert: Notification) => boolean = () => true): Promise<void> {
  const worker = await navigator.serviceWorker?.getRegistration();
  for (const alert of (await worker?.getNotifications()) ?? []) if (isMeant(alert)) alert.close();
}

import {
  ClientEvent,
  EventType,
  type IRoomTimelineData,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { roomIdOfPath } from "../../app/links/chatPath.ts";
import { hasNativeNotifications, IS_IOS } from "../../app/platform.ts";
import { alertSkipReason } from "../alerts/alertSkipReason.ts";
import { nativePushState } from "../push/nativePushState.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { closeAlertsOfReadChats } from "./closeAlerts.ts";
import { composeAlert } from "./composeAlert.ts";
import { showNotification } from "./showNotification.ts";

const ALERTING_TYPES: readonly string[] = [EventType.RoomMessage, EventType.RoomMessageEncrypted];
const REMEMBERED_EVENTS = 1000;

/** What came before the page was opened is no news. What comes later is, also when the line was gone meanwhile. */
let hasCaughtUp = false;
/** A client that takes another's place can hear of the same events again. */
const seen = new Set<string>();

/** Alerts the user to each new message that concerns them, while the app runs. */
export function startInAppAlerts(client: MatrixClient, openChat: (roomId: string) => void): () => void {
  const noteState = () => {
    hasCaughtUp ||= client.getSyncState() === SyncState.Syncing;
  };
  const onTimeline = (
    event: MatrixEvent,
    room: Room | undefined,
    toStartOfTimeline: boolean | undefined,
    _removed: boolean,
    data: IRoomTimelineData,
  ) => {
    // History that is loaded or restored isn't news.
    if (toStartOfTimeline || !data.liveEvent || data.timeline.getTimelineSet() !== room?.getUnfilteredTimelineSet()) {
      return;
    }
    // Asked now: by the time that it is decrypted, the client may have caught up.
    const isNews = hasCaughtUp;
    if (event.isBeingDecrypted() || event.shouldAttemptDecryption()) {
      event.once(MatrixEventEvent.Decrypted, () => consider(event, room, isNews));
    } else {
      consider(event, room, isNews);
    }
  };

  function consider(event: MatrixEvent, room: Room, isNews: boolean): void {
    const eventId = event.getId();
    const me = client.getSafeUserId();
    if (!ALERTING_TYPES.includes(event.getType())) return;
    // The phone's side shows the same message from its push.
    if (IS_IOS && nativePushState.available && document.visibilityState !== "visible") return;
    if (!eventId || seen.has(eventId)) return;
    remember(eventId);
    if (event.getSender() === me || event.isRelation("m.replace") || event.isRedacted()) return;
    const skipped = isNews ? skipReason(client, room, event, me) : "catch-up";
    if (skipped) {
      console.info("[Notifications] Skipped -", skipped);
      return;
    }
    void showNotification({ ...composeAlert(client, room, event, me), onClick: () => openChat(room.roomId) });
  }

  noteState();
  client.on(ClientEvent.Sync, noteState);
  client.on(RoomEvent.Timeline, onTimeline);
  const stopClosing = closeAlertsOfReadChats();
  return () => {
    client.off(ClientEvent.Sync, noteState);
    client.off(RoomEvent.Timeline, onTimeline);
    stopClosing();
  };
}

function skipReason(client: MatrixClient, room: Room, event: MatrixEvent, me: string): string | null {
  const reason = alertSkipReason(client, room, event, me);
  if (reason) return reason;
  if (!useNotificationSettingsStore.getState().enabled) return "notifications disabled";
  const isOpen = document.hasFocus() && roomIdOfPath(location.pathname) === room.roomId;
  return isOpen && !hasNativeNotifications ? "user viewing this room with focus" : null;
}

function remember(eventId: string): void {
  seen.add(eventId);
  if (seen.size <= REMEMBERED_EVENTS) return;
  for (const oldest of [...seen].slice(0, REMEMBERED_EVENTS / 2)) seen.delete(oldest);
}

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
import { followUserActivity } from "../../app/ui/followUserActivity.ts";
import { parseAgentRequest } from "../../model/cards/agentRequest.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import { mentionsMe } from "../../model/threads/unread/concernsUntil.ts";
import { alertSkipReason } from "../alerts/alertSkipReason.ts";
import { nativePushState } from "../push/nativePushState.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { closeAlertsOfReadChats } from "./closeAlerts.ts";
import { composeAlert } from "./composeAlert.ts";
import { showNotification } from "./showNotification.ts";

const ALERTING_TYPES: readonly string[] = [EventType.RoomMessage, EventType.RoomMessageEncrypted];
const REMEMBERED_EVENTS = 1000;
/** What a phone's app hasn't heard of by then, a push has shown. The server answers each sync within half of it. */
const PUSHED_AFTER_MS = 60_000;
/** Of what comes all at once, as after an outage, only the latest of each chat shows. */
const GATHERING_MS = 200;

interface Arrival {
  event: MatrixEvent;
  room: Room;
  /** Among all that came. Encrypted messages are not always read in that order. */
  place: number;
}

/** What came before the page was opened is no news. What comes later is, also when the line was gone meanwhile. */
let hasCaughtUp = false;
/** A client that takes another's place can hear of the same events again. */
const seen = new Set<string>();

/** Alerts the user to each new message that concerns them, while the app runs. */
export function startInAppAlerts(client: MatrixClient, openChat: (roomId: string) => void): () => void {
  const me = client.getSafeUserId();
  const gathering = new Map<string, Arrival[]>();
  /** The place of each chat's last alert. */
  const alertedUpTo = new Map<string, number>();
  let arrivals = 0;
  let isAnybodyThere = true;
  let syncedAt = Date.now();

  const noteState = () => {
    const isInStep = client.getSyncState() === SyncState.Syncing;
    // What a phone's app hasn't heard of at once, a push has shown.
    hasCaughtUp = isInStep || (hasCaughtUp && !hasNativeNotifications);
    syncedAt = Date.now();
  };
  /**
   * A phone can put the app to sleep with its line open: the message waits at the server, or the server's answer waits here.
   * Each is told by one clock alone, since the two may differ.
   */
  const hasSlept = (event: MatrixEvent) => Math.max(event.getAge() ?? 0, Date.now() - syncedAt) > PUSHED_AFTER_MS;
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
    const arrival = { event, room, place: (arrivals += 1) };
    // Asked now: by the time that it is decrypted, the client may have caught up.
    const isNews = hasCaughtUp && !(hasNativeNotifications && hasSlept(event));
    if (event.isBeingDecrypted() || event.shouldAttemptDecryption()) {
      event.once(MatrixEventEvent.Decrypted, () => consider(arrival, isNews));
    } else {
      consider(arrival, isNews);
    }
  };

  function consider(arrival: Arrival, isNews: boolean): void {
    const { event } = arrival;
    const eventId = event.getId();
    if (!ALERTING_TYPES.includes(event.getType())) return;
    // The phone's side shows the same message from its push.
    if (IS_IOS && nativePushState.available && document.visibilityState !== "visible") return;
    if (!eventId || seen.has(eventId)) return;
    remember(eventId);
    if (event.getSender() === me || event.isRelation("m.replace")) return;
    if (!isNews) console.info("[Notifications] Skipped - catch-up");
    else if (hasNativeNotifications) alertToLatest([arrival]);
    else gather(arrival);
  }

  function gather(arrival: Arrival): void {
    const { roomId } = arrival.room;
    const gathered = gathering.get(roomId) ?? [];
    gathered.push(arrival);
    if (gathered.length > 1) return;
    gathering.set(roomId, gathered);
    setTimeout(() => {
      gathering.delete(roomId);
      alertToLatest(gathered.filter(({ place }) => place > (alertedUpTo.get(roomId) ?? 0)));
    }, GATHERING_MS);
  }

  /** Of those that still concern the user: a sync tells what was read or deleted only after the messages. */
  function alertToLatest(candidates: readonly Arrival[]): void {
    const byPlace = candidates.toSorted((one, other) => one.place - other.place);
    const latest = byPlace.findLast(({ event, room }) => {
      const skipped = skipReason(client, room, event, isAnybodyThere);
      if (skipped) console.info("[Notifications] Skipped -", skipped);
      return !skipped;
    });
    if (!latest) return;
    const { event, room, place } = latest;
    alertedUpTo.set(room.roomId, place);
    void showNotification({ ...composeAlert(client, room, event, me), onClick: () => openChat(room.roomId) });
  }

  noteState();
  client.on(ClientEvent.Sync, noteState);
  client.on(RoomEvent.Timeline, onTimeline);
  const stopFollowing = followUserActivity((isActive) => {
    isAnybodyThere = isActive;
  });
  const stopClosing = closeAlertsOfReadChats();
  return () => {
    client.off(ClientEvent.Sync, noteState);
    client.off(RoomEvent.Timeline, onTimeline);
    stopFollowing();
    stopClosing();
  };
}

function skipReason(client: MatrixClient, room: Room, event: MatrixEvent, isAnybodyThere: boolean): string | null {
  if (event.isRedacted()) return "deleted";
  const reason = alertSkipReason(client, room, event, room.myUserId);
  if (reason) return reason;
  if (!useNotificationSettingsStore.getState().enabled) return "notifications disabled";
  const isOpen = document.hasFocus() && roomIdOfPath(location.pathname) === room.roomId;
  if (!isOpen || hasNativeNotifications) return null;
  // People read long answers without moving a finger.
  return isAnybodyThere || !callsUser(room, event) ? "user viewing this room with focus" : null;
}

/** Whether a message names the user or asks them for something. */
function callsUser(room: Room, event: MatrixEvent): boolean {
  const card = parseAgentRequest(readContent(event.getContent()));
  return card?.asks.includes(room.myUserId) || mentionsMe(room, event);
}

function remember(eventId: string): void {
  seen.add(eventId);
  if (seen.size <= REMEMBERED_EVENTS) return;
  for (const oldest of [...seen].slice(0, REMEMBERED_EVENTS / 2)) seen.delete(oldest);
}

import {
  ClientEvent,
  EventType,
  type IRoomTimelineData,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { isUnreadable } from "../../../app/client/events/decryptLoaded.ts";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { cutText } from "../../../app/values/cutText.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { isSaidByAnother } from "../../../model/alerts/countsAsUnread.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { messageText } from "../../../notifications/local/composeAlert.ts";
import { translate } from "../../../text/translate.ts";
import type { OpenChat } from "../openChat.ts";

const GATHERING_MS = 1000;
/** A screen reader takes its time to notice a line. */
const STAYS_MS = 3000;
const TOLD_SINGLY = 3;
const EXCERPT_MAX_CHARS = 200;

/**
 * Tells in short what others say in an open chat from now on, as soon as it can be read, until the answer is called. What
 * is loaded is no news, and neither is what the client finds at its start.
 */
export function followArrivals({ client, room }: OpenChat, tell: (text: string) => void): () => void {
  let hasCaughtUp = false;
  let telling = false;
  const locked = new Set<MatrixEvent>();
  const gathered: MatrixEvent[] = [];

  const noteState = () => {
    hasCaughtUp ||= client.getSyncState() === SyncState.Syncing;
  };

  function onTimeline(
    event: MatrixEvent,
    _room: Room | undefined,
    _toStart: boolean | undefined,
    _removed: boolean,
    { liveEvent, timeline }: IRoomTimelineData,
  ): void {
    // A thread that begins takes its first message in once more.
    if (!hasCaughtUp || !liveEvent || timeline.getTimelineSet() !== room.getUnfilteredTimelineSet()) return;
    if (isUnreadable(event)) locked.add(event);
    else void gather(event);
  }

  function onDecrypted(event: MatrixEvent): void {
    if (!isUnreadable(event) && locked.delete(event)) void gather(event);
  }

  async function gather(event: MatrixEvent): Promise<void> {
    // A call rings.
    if (event.getType() === EventType.CallInvite || !isSaidByAnother(client, room, event)) return;
    gathered.push(event);
    if (telling) return;
    telling = true;
    while (gathered.length > 0) {
      await pause(GATHERING_MS);
      tell(inShort(gathered.splice(0)));
      await pause(STAYS_MS);
      // Whoever reads on from the last message shall not meet it twice.
      tell("");
    }
    telling = false;
  }

  noteState();
  client.on(ClientEvent.Sync, noteState);
  client.on(MatrixEventEvent.Decrypted, onDecrypted);
  room.on(RoomEvent.Timeline, onTimeline);
  return () => {
    client.off(ClientEvent.Sync, noteState);
    client.off(MatrixEventEvent.Decrypted, onDecrypted);
    room.off(RoomEvent.Timeline, onTimeline);
  };
}

function inShort(events: readonly MatrixEvent[]): string {
  if (events.length > TOLD_SINGLY) return translate("widgets.timeline.unread");
  return events.map(describe).join("\n");
}

function describe(event: MatrixEvent): string {
  const name = getRoomMemberName(event.getRoomId() ?? "", event.getSender() ?? "");
  const body = cutText(messageText(readContent(event.getContent())), EXCERPT_MAX_CHARS);
  return translate("shared.notifications.fromSender", { name, body });
}

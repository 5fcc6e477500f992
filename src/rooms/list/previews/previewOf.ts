import { type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import { hasSynced } from "../../../app/client/waitForInitialSync.ts";
import { cutText } from "../../../app/values/cutText.ts";
import { withoutEmptyFields } from "../../../app/values/withoutEmptyFields.ts";
import { editTargetOf, listKeyOf, ownMessagesOf } from "../../../media/sending/own/ownMessages.ts";
import { type ChatListRoom, ROW_TEXT_MAX_CHARS, type RoomPreview } from "../../../model/rooms/chatListRoom.ts";
import { touchRoomAt } from "../../../model/rooms/touchedRooms.ts";
import { describePreviewEvent } from "./describePreviewEvent.ts";
import { fetchedLastMessage, fetchPreviewFromServer } from "./gapFetch.ts";
import { isUndecrypted, isWithdrawn, pickPreviewEvent, reachedRoomStart } from "./pickPreviewEvent.ts";
import { queuePreviewBackfill } from "./previewBackfill.ts";
import { replaceIdsWithNames } from "./replaceIdsWithNames.ts";

/** The last message of a row. Where the client doesn't hold one, it is sent for, and the row keeps what it said. */
export function previewOf(
  client: MatrixClient,
  room: Room,
  before: ChatListRoom | undefined,
  lastActivity: number,
): RoomPreview | undefined {
  const events = room.getLiveTimeline().getEvents();
  const newestTime = events.at(-1)?.getTs() ?? 0;
  const shown = unlessGone(client, before?.lastMessage, events);
  const isShownNewer = shown !== undefined && shown.timestamp > newestTime;
  // The kept list can be newer than the rooms that the client has kept.
  if (isShownNewer && !hasSynced(client)) return shown;
  const unsent = pickUnsentMessage(client, room.roomId, events);
  if (unsent) return previewOfEvent(room, unsent);

  const event = pickPreviewEvent(events, client) ?? (reachedRoomStart(room) ? fetchedLastMessage(room) : undefined);
  if (event) return isUndecrypted(event) ? meanwhile(shown, event.getTs()) : previewOfEvent(room, event);

  if (!reachedRoomStart(room)) {
    const hadNone = before !== undefined && !before.lastMessage && lastActivity <= before.lastActivity;
    queuePreviewBackfill(client, room, hadNone);
    return hadNone ? undefined : meanwhile(shown, newestTime);
  }
  if (isShownNewer) return shown;
  void fetchPreviewFromServer(client, room);
  return undefined;
}

/** What the user wrote last, until the sync brings it. One that failed gives way to what comes after it. */
function pickUnsentMessage(
  client: MatrixClient,
  roomId: string,
  events: readonly MatrixEvent[],
): MatrixEvent | undefined {
  const row = ownMessagesOf(roomId).findLast((own) => listKeyOf(own) === roomId && !editTargetOf(own))?.row;
  if (!row) return undefined;
  const isOutdated = () => row.timestamp < (pickPreviewEvent(events, client)?.getTs() ?? 0);
  if (row.sendStatus === "failed" && isOutdated()) return undefined;
  const { sender, type, content, timestamp } = row;
  return pickPreviewEvent([new MatrixEvent({ room_id: roomId, sender, type, content, origin_server_ts: timestamp })]);
}

function previewOfEvent(room: Room, event: MatrixEvent): RoomPreview {
  const { staleAt, text, ...words } = describePreviewEvent(event, room.getLiveTimeline().getEvents(), Date.now());
  if (staleAt !== undefined) touchRoomAt(room.roomId, staleAt);
  const sender = event.getSender() ?? "";
  const senderName = room.getMember(sender)?.name;
  return withoutEmptyFields({
    ...words,
    text: cutText(replaceIdsWithNames(cutText(text, ROW_TEXT_MAX_CHARS), room), ROW_TEXT_MAX_CHARS),
    sender,
    senderName: senderName && cutText(senderName, ROW_TEXT_MAX_CHARS),
    timestamp: event.getTs(),
  });
}

/** Until there is something to show: what the row said before, else only that there are messages. */
function meanwhile(shown: RoomPreview | undefined, timestamp: number): RoomPreview {
  if (shown?.text || shown?.sealed) return shown;
  return { text: "", sender: "", timestamp: Math.max(timestamp, shown?.timestamp ?? 0) };
}

/** The words of a deleted message, or of a blocked person, go at once, also while nothing is known that could take their place. */
function unlessGone(
  client: MatrixClient,
  shown: RoomPreview | undefined,
  events: readonly MatrixEvent[],
): RoomPreview | undefined {
  if (shown && client.isUserIgnored(shown.sender)) return undefined;
  const isItsEvent = (event: MatrixEvent) => event.getTs() === shown?.timestamp && isWithdrawn(event, events);
  return events.some(isItsEvent) ? undefined : shown;
}

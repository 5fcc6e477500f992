import { ClientEvent, EventType, type MatrixEvent, MatrixEventEvent, RoomEvent, RoomStateEvent } from "matrix-js-sdk";
import type { EventTimelineSet, Room } from "matrix-js-sdk";
import { decryptLoaded, isUnreadable } from "../../../app/client/events/decryptLoaded.ts";
import { updateRowEverywhere } from "../../../model/messages/roomTimelines.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { forgetRestorePoint } from "../../history/restoreHistory.ts";
import { scheduleHistorySave } from "../../history/saveHistory.ts";
import { usePinnedEventsStore } from "../../pins/pinnedEventsStore.ts";
import { refreshReactions } from "../../reactions/collectReactions.ts";
import { refreshReadMarks } from "../../receipts/readMarks.ts";
import { repairGap } from "../history/repairGap.ts";
import { afterLastCall, type OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { roleOf } from "../rows/eventRows.ts";
import { makeRowRefresher } from "./rowRefresher.ts";
import { showEvent } from "./showEvent.ts";

/** The sync that resets a timeline brings its newest events right after. */
const RESET_SETTLE_MS = 500;
/** Every message moves its sender's receipt too: the list isn't to be drawn twice for it in one go. */
const READ_MARKS_DELAY_MS = 300;

/** Keeps the rows of an open chat current, until it closes. */
export function followLiveEvents(chat: OpenChat): void {
  const { client, room, roomId, closed } = chat;
  const refresher = makeRowRefresher(chat);
  const repairSoon = afterLastCall(closed, RESET_SETTLE_MS, () => void repairGap(chat));

  /** For what the client reports of all its rooms. A fault here must not reach the sync that reports it. */
  const ofThisRoom = (handle: (event: MatrixEvent) => void) => (event: MatrixEvent) => {
    if (event.getRoomId() !== roomId || closed.aborted) return;
    try {
      handle(event);
    } catch (error) {
      console.warn("[ChatView] Skipped an event that can't be read:", event.getId(), error);
    }
  };
  const show = ofThisRoom((event) => showEvent(chat, event));
  const onDecrypted = ofThisRoom(refresher.onDecrypted);
  const onReplaced = ofThisRoom(refresher.onReplaced);
  const onState = ofThisRoom((event) => showStateChange(chat, event));
  const onReceipt = afterLastCall(closed, READ_MARKS_DELAY_MS, () => refreshReadMarks(room));

  let waiting = Promise.resolve();
  /** In the order of their arrival. Reactions come in the clear, and may have overtaken their message meanwhile. */
  function showWhenReadable(event: MatrixEvent): void {
    waiting = Promise.all([waiting, decryptLoaded(client, [event])]).then(() => {
      show(event);
      if (room.relations.getAllChildEventsForEvent(event.getId() ?? "").length > 0) refreshReactions(room);
    });
  }

  function onTimeline(event: MatrixEvent, _room: unknown, toStart: boolean | undefined, removed: boolean): void {
    if (toStart || removed) return;
    if (isUnreadable(event)) showWhenReadable(event);
    else show(event);
    scheduleHistorySave(client, room);
  }

  function onReset(_room: Room | undefined, _set: EventTimelineSet, droppedAll: boolean): void {
    if (droppedAll) keepShownRows(chat);
    repairSoon();
  }

  /** A removal from the room can take all of a member's messages with it, without a deletion for each. */
  function onRedaction(cause: MatrixEvent): void {
    if (cause.getType() === EventType.RoomMember) chat.rebuildSoon();
  }

  /** Somebody was blocked or unblocked: the summaries of all threads have just been forgotten. */
  function onAccountData(event: MatrixEvent): void {
    if (event.getType() !== EventType.IgnoredUserList) return;
    rebuildTimeline(chat);
    chat.listThreadsSoon();
  }

  /** The user's deletion has failed. Its bubble asks the event itself whether it is deleted, and must ask again. */
  function onRedactionCancelled(redaction: MatrixEvent): void {
    rebuildTimeline(chat);
    updateRowEverywhere(roomId, redaction.getAssociatedId() ?? "", {});
  }

  const listenToAll = (method: "on" | "off") => {
    room[method](RoomEvent.Timeline, onTimeline);
    room[method](RoomEvent.TimelineReset, onReset);
    room[method](RoomEvent.Receipt, onReceipt);
    room[method](RoomEvent.Redaction, onRedaction);
    room[method](RoomEvent.RedactionCancelled, onRedactionCancelled);
    client[method](ClientEvent.AccountData, onAccountData);
    client[method](RoomStateEvent.Events, onState);
    client[method](MatrixEventEvent.Decrypted, onDecrypted);
    client[method](MatrixEventEvent.Replaced, onReplaced);
  };
  listenToAll("on");
  closed.addEventListener("abort", () => listenToAll("off"));
}

/** Changes of members are left out: the state also gets them when a list of members is loaded. */
function showStateChange(chat: OpenChat, event: MatrixEvent): void {
  const type = event.getType();
  if (type === EventType.RoomPinnedEvents) usePinnedEventsStore.getState().initializePinnedEvents(chat.roomId);
  if (type === EventType.RoomCreate || type === EventType.RoomMember || !event.getId()) return;
  if (roleOf(event).kind === "system") showEvent(chat, event);
}

/** The client has let go of all it held of the room. What the user is looking at stays. */
function keepShownRows({ room, roomId, contextRows, lookedUp }: OpenChat): void {
  forgetRestorePoint(room);
  for (const row of useTimelineStore.getState().getTimeline(roomId)) {
    if (row.sendStatus || row.decryptionError) continue;
    contextRows.set(row.eventId, row);
    // There can be thousands.
    if (!row.reactions?.length) lookedUp.reactions.add(row.eventId);
  }
}

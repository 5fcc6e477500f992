import type { MatrixClient, Room } from "matrix-js-sdk";
import { openChatRoomIds } from "../../../model/rooms/openChatRoomIds.ts";
import { touchRoom } from "../../../model/rooms/touchedRooms.ts";
import { queueHistoryJob } from "./historyQueue.ts";
import { isEdit } from "./pickPreviewEvent.ts";
import { pageBackUntil } from "./previewBackfill.ts";

/** By the ID of the edited message: its many edits share one search. */
const targetsLookedUp = new Set<string>();

/** An agent that edits one message many times pushes it, and the unread ones around it, out of what a sync brings. */
export function loadMissingEditTarget(client: MatrixClient, room: Room): void {
  if (openChatRoomIds.has(room.roomId)) return;
  const targetId = room
    .getLiveTimeline()
    .getEvents()
    .flatMap((event) => (isEdit(event) ? (event.relationEventId ?? []) : []))
    .find((eventId) => !holds(room, eventId) && !targetsLookedUp.has(eventId));
  if (!targetId) return;
  targetsLookedUp.add(targetId);
  queueHistoryJob(`edit ${room.roomId}`, {
    urgent: false,
    activeAt: room.getLastActiveTimestamp(),
    async run() {
      // The row is good enough without: a failed page ends the search.
      await pageBackUntil(client, room, () => holds(room, targetId)).catch(() => undefined);
      touchRoom(room.roomId);
    },
  });
}

const holds = (room: Room, eventId: string) => room.getUnfilteredTimelineSet().eventIdToTimeline(eventId) !== undefined;

import { type MatrixEvent, type Room, RoomEvent } from "matrix-js-sdk";
import { useEffect, useEffectEvent } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { redactionTargetId } from "../../app/client/events/fetchedEvents.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

/** Tells when a message is deleted. For one that was `kept` on the device, that may have happened long ago. */
export function useDeletion(row: TimelineEvent | undefined, kept: boolean, onDeleted: () => void): void {
  const tell = useEffectEvent(onDeleted);
  const { roomId, eventId } = row ?? {};

  useEffect(() => {
    const client = getClient();
    if (!client || !roomId || !eventId || !isServerEventId(eventId)) return undefined;
    let watching = true;

    const askServer = async () => {
      // Without an answer, a deletion that comes with the sync still counts.
      const event = await client.fetchRoomEvent(roomId, eventId).catch(() => undefined);
      if (watching && event?.unsigned?.redacted_because) tell();
    };
    const onTimeline = (event: MatrixEvent) => {
      if (event.getRoomId() === roomId && redactionTargetId(event) === eventId) tell();
    };
    // After a long absence, a sync leaves out most of what has happened.
    const onGap = (room: Room | undefined) => void (room?.roomId === roomId && askServer());

    client.on(RoomEvent.Timeline, onTimeline);
    client.on(RoomEvent.TimelineReset, onGap);
    if (client.getRoom(roomId)?.findEventById(eventId)?.isRedacted()) tell();
    else if (kept) void askServer();
    return () => {
      watching = false;
      client.off(RoomEvent.Timeline, onTimeline);
      client.off(RoomEvent.TimelineReset, onGap);
    };
  }, [roomId, eventId, kept]);
}

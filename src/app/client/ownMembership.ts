import { EventType, type MatrixClient, RoomEvent } from "matrix-js-sdk";

/**
 * With members loaded lazily, a room's state can lack the user's own membership, and the room then shows as one
 * that they are not in. The membership event in its timeline fills the gap.
 */
export function installOwnMembershipFix(client: MatrixClient): void {
  client.on(RoomEvent.Timeline, (event, room, toStartOfTimeline, removed, data) => {
    const userId = client.getUserId();
    if (!room || !userId || toStartOfTimeline || removed || data.timeline !== room.getLiveTimeline()) return;
    if (event.getType() !== EventType.RoomMember || event.getStateKey() !== userId) return;
    if (room.currentState.getStateEvents(EventType.RoomMember, userId)) return;
    room.currentState.setStateEvents([event]);
    room.recalculate();
  });
}

/*
 * Derives from the client and the membership why a room is lost, and asks again when the
 * membership changes or a room is deleted. The answer is a plain string, so an unchanged reason
 * causes no new render.
 */
import { ClientEvent, KnownMembership, type Room, RoomEvent } from "matrix-js-sdk";
import { useCallback, useSyncExternalStore } from "react";

export type RoomExitReason = "gone" | "removed" | "left";

function exitReasonOf(room: Room): RoomExitReason | undefined {
  // Comes first: a room the client has dropped is gone, whatever membership it last held.
  if (!room.client.getRoom(room.roomId)) return "gone";
  const membership = room.getMyMembership();
  if (membership === KnownMembership.Ban) return "removed";
  if (membership !== KnownMembership.Leave) return undefined;
  // A kick also ends in "leave", and only the sender tells the two apart: somebody else means
  // "removed", the user or an unknown sender "left".
  const by = room.getMember(room.myUserId)?.events.member?.getSender();
  return by && by !== room.myUserId ? "removed" : "left";
}

/** Why the user is no longer in a room; nothing while they are. */
export function useRoomExitReason(room: Room | undefined): RoomExitReason | undefined {
  // Kept until the room changes, since a new function would make React unsubscribe and subscribe
  // again.
  const follow = useCallback(
    (changed: () => void) => {
      room?.on(RoomEvent.MyMembership, changed);
      room?.client.on(ClientEvent.DeleteRoom, changed);
      return () => {
        room?.off(RoomEvent.MyMembership, changed);
        room?.client.off(ClientEvent.DeleteRoom, changed);
      };
    },
    [room],
  );
  return useSyncExternalStore(follow, () => room && exitReasonOf(room));
}

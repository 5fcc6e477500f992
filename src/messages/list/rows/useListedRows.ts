/*
 * Gathers what the system lines depend on from the session, the room and the rooms store, and
 * builds the lines again when one of these or the rows change.
 */
import { useMemo } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useIsDirectChat } from "../../../model/rooms/isDirectChat.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { buildSystemLines, type ListedRows } from "../../systemLines/buildSystemLines.ts";

/** The rows that a chat lists, with the texts of its system lines. */
export function useListedRows(roomId: string, rows: readonly TimelineEvent[]): ListedRows {
  const myUserId = useSessionStore((state) => state.userId ?? "");
  const room = getClient()?.getRoom(roomId);
  const isDirect = useIsDirectChat(roomId, room);
  const isSelf = useRoomsStore((state) => state.rooms[roomId]?.isSelf ?? false);
  // Read at every render as a plain number, so that a new count rebuilds the lines even when the
  // room object is the same.
  const memberCount = room?.getJoinedMemberCount();

  return useMemo(() => {
    const nameOf = (userId: string) => {
      const name = room?.getMember(userId)?.name;
      // A name equal to the user id counts as no name, just like a missing room or member.
      return name === userId ? undefined : name;
    };
    return buildSystemLines(rows, { myUserId, isDirect, isSelf, memberCount, nameOf });
  }, [rows, myUserId, isDirect, isSelf, memberCount, room]);
}

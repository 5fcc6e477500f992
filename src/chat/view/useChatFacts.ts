import { EventType, KnownMembership, type Room, RoomEvent, RoomStateEvent } from "matrix-js-sdk";
import { useEffect, useReducer } from "react";
import { useShallow } from "zustand/react/shallow";
import { isDeadEnd, replacementOf } from "../../model/rooms/deadEnd.ts";
import { isJoined } from "../../model/rooms/findDirectChats.ts";
import { useIsDirectChat } from "../../model/rooms/isDirectChat.ts";
import { partnerIdOf, partnerOf } from "../../model/rooms/partnerOf.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";

/** Who and what a chat is. */
export interface ChatFacts {
  name: string;
  avatarUrl?: string;
  isDirect: boolean;
  isSelf: boolean;
  isTeam: boolean;
  /** The other side of a direct chat. */
  partnerId?: string;
  partnerName?: string;
  memberCount: number;
  invited: boolean;
  /** Why nobody, or not this user, can write there. */
  closed?: "replaced" | "space" | "readOnly";
  takesReactions: boolean;
}

/** The answer stays the same object until one of the facts changes; a new message changes none. */
export function useChatFacts(roomId: string, room: Room | undefined): ChatFacts {
  const [, readAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const changes = [RoomStateEvent.Update, RoomEvent.MyMembership, RoomEvent.Name] as const;
    for (const change of changes) room?.on(change, readAgain);
    return () => {
      for (const change of changes) room?.off(change, readAgain);
    };
  }, [room]);

  const isDirect = useIsDirectChat(roomId, room);
  return useRoomsStore(
    useShallow(({ rooms }) => {
      const { name, avatarUrl, isSelf = false, isTeam = false } = rooms[roomId] ?? {};
      const direct = isDirect ? room : undefined;
      return {
        name: name || room?.name || translate("chats.roomSettings.chat"),
        avatarUrl,
        isDirect,
        isSelf,
        isTeam,
        partnerId: direct && partnerIdOf(direct),
        partnerName: direct && partnerOf(direct)?.name,
        memberCount: room?.getJoinedMemberCount() ?? 0,
        invited: room?.getMyMembership() === KnownMembership.Invite,
        closed: room && whyClosed(room),
        takesReactions: Boolean(
          room && !isDeadEnd(room) && room.currentState.maySendEvent(EventType.Reaction, room.myUserId),
        ),
      };
    }),
  );
}

function whyClosed(room: Room): ChatFacts["closed"] {
  if (replacementOf(room)) return "replaced";
  if (room.isSpaceRoom()) return "space";
  // A room that was just joined has neither rights nor members yet.
  return isJoined(room) && !room.maySendMessage() ? "readOnly" : undefined;
}

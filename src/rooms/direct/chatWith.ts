import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { isDeadEnd } from "../../model/rooms/deadEnd.ts";
import { isExpectedIn, isMadeByAnother, isPrivateWith } from "../../model/rooms/findDirectChats.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { joinedDirectRooms } from "../membership/membershipRules.ts";
import { isSilentTwin, leadingTwinOf } from "./silentTwins.ts";

/** Which of the listed chats is the one with somebody. Whatever leads to a person's chat asks here. */
export function chatWith(client: MatrixClient, userId: string): Room | undefined {
  return pickChat(client, joinedDirectRooms(client, userId), userId);
}

/**
 * First a chat that the other is in or invited to, then one that they have left. Whoever else made it may have done so to read
 * along: one in clear that neither of the two has made comes after the others.
 */
export function pickChat(client: MatrixClient, joined: readonly Room[], userId: string): Room | undefined {
  const isShown = (room: Room) => isPrivateWith(room, userId) && !isDeadEnd(room) && !isSilentTwin(client, room);
  const shown = joined.filter(isShown);
  const shared = shown.filter((room) => isExpectedIn(room, userId));
  const leading = shared.find((room) => room.hasEncryptionStateEvent() || !isMadeByAnother(room, userId)) ?? shared[0];
  if (leading) return leadingTwinOf(client, leading);
  return shown.find((room) => !room.hasMembershipState(userId, KnownMembership.Ban));
}

/** Every change that could lead elsewhere changes the chat list too. */
export function useChatIdWith(userId: string): string | undefined {
  return useRoomsStore(() => {
    const client = getClient();
    return client && chatWith(client, userId)?.roomId;
  });
}

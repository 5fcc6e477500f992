import { EventType, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { isDeadEnd } from "../../model/rooms/deadEnd.ts";
import { directRoomsWith } from "../../model/rooms/directChats.ts";
import { isJoined, isPrivateWith } from "../../model/rooms/findDirectChats.ts";
import { markedPartnerOf } from "../../model/rooms/pendingInvitee.ts";

/*
 * Two people who open a chat for each other at the same moment can both come into both. Neither leaves one of them then: a
 * message of the other could be on its way there. The one in which nobody has said a word just doesn't show. Where both have
 * words, both show, and the two go on in the same one.
 */

/** Whether another chat stands for this one. Both sides come to the same answer. */
export function isSilentTwin(client: MatrixClient, room: Room): boolean {
  const twins = twinsOf(client, room);
  return twins.length > 0 && isSilent(room) && twins.some((twin) => rankOf(twin) < rankOf(room));
}

/** The chat to open for this one's person. Both sides come to the same answer here, too. */
export function leadingTwinOf(client: MatrixClient, room: Room): Room {
  const twins = twinsOf(client, room).filter((twin) => !isDeserted(twin));
  return twins.reduce((leading, twin) => (rankOf(twin) < rankOf(leading) ? twin : leading), room);
}

/** The other chats with the same person. */
export function twinsOf(client: MatrixClient, room: Room): Room[] {
  const partner = markedPartnerOf(room);
  if (!partner || !isPrivateWith(room, partner)) return [];
  const others = directRoomsWith(client, partner).filter((roomId) => roomId !== room.roomId);
  return others
    .flatMap((roomId) => client.getRoom(roomId) ?? [])
    .filter((twin) => isJoined(twin) && !isDeadEnd(twin) && isPrivateWith(twin, partner));
}

/**
 * The lowest leads: an encrypted chat, since whoever runs the server can put another kind beside it, then one with words,
 * then one that the other is still in.
 */
function rankOf(room: Room): string {
  const isInClear = !room.hasEncryptionStateEvent();
  return `${Number(isInClear)}${Number(isSilent(room))}${Number(isDeserted(room))}${room.roomId}`;
}

function isDeserted(room: Room): boolean {
  const partner = markedPartnerOf(room);
  return !partner || !room.hasMembershipState(partner, KnownMembership.Join);
}

/** Nobody has ever sent anything: all that happened is at hand, from the room's making on. */
export function isSilent(room: Room): boolean {
  const events = room.getLiveTimeline().getEvents();
  return (
    ownMessagesOf(room.roomId).length === 0 &&
    events.every((event) => event.isState()) &&
    events.some((event) => event.getType() === EventType.RoomCreate)
  );
}

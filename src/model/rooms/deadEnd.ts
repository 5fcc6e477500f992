import { EventType, type IContent, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { fetchStateEvent } from "../../app/client/fetchStateEvent.ts";
import { isRefusal } from "../../app/client/sending/isRefusal.ts";

/*
 * Whoever administrates a room can replace it by a new one. The old one stays, with those who haven't moved, and often
 * takes words as before.
 */

interface Replacement {
  roomId: string;
  /** Who has replaced the room. Their server knows the new one. */
  by: string;
}

/** Whether nobody would read what is written there: the room was replaced, or it's a space, whose messages no app shows. */
export function isDeadEnd(room: Room): boolean {
  return room.isSpaceRoom() || replacementOf(room) !== undefined;
}

export function replacementOf(room: Room): Replacement | undefined {
  const notice = room.currentState.getStateEvents(EventType.RoomTombstone, "");
  return notice ? readNotice(room.roomId, notice.getContent(), notice.getSender()) : undefined;
}

/** By the server's word of this moment: the sync may lag behind it. */
export async function askReplacementOf(client: MatrixClient, roomId: string): Promise<Replacement | undefined> {
  try {
    const { content = {}, sender } = await fetchStateEvent(client, roomId, EventType.RoomTombstone);
    return readNotice(roomId, content, sender);
  } catch (error) {
    if (isRefusal(error)) return undefined;
    throw error;
  }
}

/** Nothing where the notice names no other room: then nobody has gone anywhere. */
function readNotice(ownId: string, { replacement_room: roomId }: IContent, by?: string): Replacement | undefined {
  const isOther = typeof roomId === "string" && roomId.startsWith("!") && roomId !== ownId;
  return isOther && by ? { roomId, by } : undefined;
}

/** Where a replaced chat goes on, as far as the user has moved with it. */
export const continuationOf = (room: Room): Room | undefined => follow(room, successorOf).at(-1);

/** What this room has replaced, the latest first, as far back as the user is still there. */
export const predecessorsOf = (room: Room): Room[] => follow(room, predecessorOf);

/** The room that this one has replaced, when the user is still in it. */
export function predecessorOf(room: Room): Room | undefined {
  const before = joinedRoom(room, room.findPredecessor()?.roomId);
  return before && replacementOf(before)?.roomId === room.roomId ? before : undefined;
}

function follow(room: Room, step: (room: Room) => Room | undefined): Room[] {
  const passed = [room];
  for (let next = step(room); next; next = step(next)) {
    // A ring leads nowhere, and each of its rooms would hide the others.
    if (passed.includes(next)) return [];
    passed.push(next);
  }
  return passed.slice(1);
}

/**
 * Both rooms have to name each other: any room's ID can be written into a notice, and into a new room. A space shows nowhere,
 * and the chat would be gone with it.
 */
function successorOf(room: Room): Room | undefined {
  const next = joinedRoom(room, replacementOf(room)?.roomId);
  return next?.findPredecessor()?.roomId === room.roomId && !next.isSpaceRoom() ? next : undefined;
}

function joinedRoom({ client }: Room, roomId: string | undefined): Room | undefined {
  const room = client.getRoom(roomId);
  return room?.getMyMembership() === KnownMembership.Join ? room : undefined;
}

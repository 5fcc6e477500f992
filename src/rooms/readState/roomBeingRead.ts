import { touchRoom } from "../../model/rooms/touchedRooms.ts";

let roomBeingRead: string | undefined;

/** The user is looking at the end of this chat, until the answer is called. */
export function startReadingRoom(roomId: string): () => void {
  roomBeingRead = roomId;
  return () => {
    roomBeingRead = undefined;
    touchRoom(roomId);
  };
}

export const isBeingRead = (roomId: string): boolean => roomId === roomBeingRead;

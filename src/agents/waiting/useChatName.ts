import { getClient } from "../../app/client/clientState.ts";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";

/** Also of a chat that has no row in the list yet. */
export function useChatName(roomId: string): string {
  return useChatListRoom(roomId)?.name || getClient()?.getRoom(roomId)?.name || "";
}

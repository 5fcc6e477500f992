import { getClient } from "../../app/client/clientState.ts";
import type { ChatListRoom } from "./chatListRoom.ts";
import { isDeadEnd } from "./deadEnd.ts";
import { partnerIdOf } from "./partnerOf.ts";

/** Whether the user can write into a chat and be read: in a direct chat, not by somebody whom they have blocked. */
export function takesMessages({ roomId, isDirect }: Pick<ChatListRoom, "roomId" | "isDirect">): boolean {
  const client = getClient();
  const room = client?.getRoom(roomId);
  if (!client || !room?.maySendMessage() || isDeadEnd(room)) return false;
  const partnerId = isDirect ? partnerIdOf(room) : undefined;
  return !partnerId || !client.isUserIgnored(partnerId);
}

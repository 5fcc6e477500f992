import { getClient } from "../../app/client/clientState.ts";
import type { ChatListRoom } from "./chatListRoom.ts";
import { partnerIdOf } from "./partnerOf.ts";

/** Whether the user can write into a chat: they are in it, and it isn't the direct chat of somebody they have blocked. */
export function takesMessages({ roomId, isDirect }: Pick<ChatListRoom, "roomId" | "isDirect">): boolean {
  const client = getClient();
  const room = client?.getRoom(roomId);
  if (!client || room?.getMyMembership() !== "join") return false;
  const partnerId = isDirect ? partnerIdOf(room) : undefined;
  return !partnerId || !client.isUserIgnored(partnerId);
}

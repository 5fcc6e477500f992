import { KnownMembership } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { getServiceAccountId } from "../../model/rooms/serviceAccount.ts";

/** Every chat can have goals but the one with oneself and the help chat. */
export function allowsGoals(roomId: string): boolean {
  const listed = useRoomsStore.getState().rooms[roomId];
  if (!listed || listed.isSelf) return false;
  if (!listed.isDirect) return true;
  const client = getClient();
  const serviceAccount = getServiceAccountId(client?.getUserId());
  const helper = serviceAccount && client?.getRoom(roomId)?.getMember(serviceAccount);
  return !helper || helper.membership !== KnownMembership.Join;
}

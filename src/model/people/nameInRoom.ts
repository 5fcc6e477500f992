import { getClient } from "../../app/client/clientState.ts";
import { clipName } from "./clipName.ts";
import { displayNameOrShortId } from "./shortUserId.ts";

/** What a member is called in a room. A view that shows it follows the members with `useFromMembers`. */
export function nameInRoom(roomId: string, userId: string): string {
  return clipName(displayNameOrShortId(getClient()?.getRoom(roomId)?.getMember(userId)?.name, userId));
}

/*
 * Finds joined rooms that hold nobody but the user and deletes them one after another. It waits
 * for the initial sync first, since the room list and the member counts come from the client's
 * synced state. A room that cannot be left is recorded as an error and the loop goes on, so the
 * caller gets one result for complete, partial and failed runs alike.
 */
import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { isListedAsDirect } from "../../model/rooms/directChats.ts";
import { isSystemRoom } from "../../model/rooms/systemRoom.ts";
import { deleteChat } from "../../rooms/deleteChat.ts";
import { translate } from "../../text/translate.ts";
import { failureMessage } from "./failureMessage.ts";

interface BrokenRoomsCleanupResult {
  roomsFound: number;
  roomsLeft: number;
  errors: string[];
}

/** Leaves and forgets the rooms in which the user is alone for good. Never fails. */
export async function cleanUpBrokenRooms(client: MatrixClient): Promise<BrokenRoomsCleanupResult> {
  const result: BrokenRoomsCleanupResult = { roomsFound: 0, roomsLeft: 0, errors: [] };
  try {
    await waitForInitialSync(client);
  } catch (error) {
    console.error("[DeveloperSettings] Cleanup failed:", error);
    // A failed sync ends the run before any room is touched: both counts are 0 and errors holds
    // one message.
    return { ...result, errors: [failureMessage(error)] };
  }
  for (const room of client.getRooms()) {
    if (!isBroken(room)) continue;
    const { roomId } = room;
    // Counted before the attempt, so after the loop roomsFound equals roomsLeft plus the number of
    // errors.
    result.roomsFound += 1;
    try {
      await deleteChat(client, { roomId, isSelf: false });
      result.roomsLeft += 1;
      console.info("[DeveloperSettings] Left and forgot room:", roomId);
    } catch (error) {
      console.error("[DeveloperSettings] Failed to leave room:", roomId, error);
      result.errors.push(translate("settings.developer.leaveFailed", { error: failureMessage(error) }));
    }
  }
  console.info("[DeveloperSettings] Cleanup complete:", result);
  return result;
}

/** Goes by the server's counts: of a living group, the client may have loaded no member but the user. */
function isBroken(room: Room): boolean {
  if (room.getMyMembership() !== KnownMembership.Join || isSystemRoom(room)) return false;
  // An open invitation keeps a room: 1 joined and 0 invited counts as alone, 1 joined and 1
  // invited does not, as the guest may still come.
  const alone = room.getJoinedMemberCount() === 1 && room.getInvitedMemberCount() === 0;
  // A room listed as a direct chat is kept even when the other person has gone.
  return alone && !isListedAsDirect(room.client, room.roomId);
}

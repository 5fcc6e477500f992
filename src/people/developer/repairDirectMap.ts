import { EventType, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { readDirectChats } from "../../model/rooms/directChats.ts";
import { isMadeByAnother } from "../../model/rooms/findDirectChats.ts";
import { isSystemRoom } from "../../model/rooms/systemRoom.ts";
import { failureMessage } from "./failureMessage.ts";

interface DirectMapRepairResult {
  roomsFound: number;
  roomsAdded: number;
  /** How many people have more than one direct chat afterwards. */
  duplicatesFound: number;
  errors: string[];
}

/**
 * Files every room of two that one of them has made under the other person, so that it shows as a direct chat. Leaves no
 * room; never fails.
 */
export async function repairDirectMap(client: MatrixClient): Promise<DirectMapRepairResult> {
  const result: DirectMapRepairResult = { roomsFound: 0, roomsAdded: 0, duplicatesFound: 0, errors: [] };
  try {
    await waitForInitialSync(client);
    logDirectMap(client);
    const found = await findRoomsOfTwo(client);
    result.roomsFound = [...found.values()].flat().length;
    let added = 0;
    await changeAccountData(client, EventType.Direct, (content) => {
      const lists = new Map(Object.entries(content).filter(([, rooms]) => Array.isArray(rooms)));
      for (const [userId, rooms] of found) {
        const before = new Set(lists.get(userId));
        const after = [...new Set([...before, ...rooms])];
        added += after.length - before.size;
        if (after.length > 1) result.duplicatesFound += 1;
        lists.set(userId, after);
      }
      return added > 0 ? Object.fromEntries(lists) : undefined;
    });
    result.roomsAdded = added;
    logDirectMap(client);
  } catch (error) {
    console.error("[DmCleanup] Cleanup failed:", error);
    result.errors.push(`Cleanup failed: ${failureMessage(error)}`);
  }
  console.info("[DeveloperSettings] Fix complete:", result);
  return result;
}

/** The joined rooms with exactly one other member, by that member. */
async function findRoomsOfTwo(client: MatrixClient): Promise<Map<string, string[]>> {
  const found = new Map<string, string[]>();
  for (const room of client.getRooms()) {
    const other = await onlyOtherMember(room);
    if (other) found.set(other, [...(found.get(other) ?? []), room.roomId]);
  }
  return found;
}

/** Goes by the server's counts: of a large group, the client may have loaded just two members. */
async function onlyOtherMember(room: Room): Promise<string | undefined> {
  if (room.getMyMembership() !== KnownMembership.Join || isSystemRoom(room)) return undefined;
  if (room.getJoinedMemberCount() !== 2 || room.getInvitedMemberCount() > 0) return undefined;
  await room.loadMembersIfNeeded();
  const others = room.getJoinedMembers().filter((member) => member.userId !== room.myUserId);
  const other = others.length === 1 ? others[0]?.userId : undefined;
  return other && !isMadeByAnother(room, other) ? other : undefined;
}

function logDirectMap(client: MatrixClient): void {
  const chats = [...readDirectChats(client)];
  const lines = chats.map(([userId, rooms]) => `  ${userId}: ${rooms.length} room(s) - ${rooms.join(", ")}`);
  console.info(["[DmCleanup] Current m.direct status:", `Total users with DMs: ${chats.length}`, ...lines].join("\n"));
}

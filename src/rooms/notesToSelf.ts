/*
 * Finds, names, forgets and creates the user's notes-to-self room, with the direct-chat account
 * data as the list of candidates. A listed room counts only if the client's own view of it agrees
 * on creator and members. Creation first looks for an existing room, then waits for the first sync
 * and looks again, and only then makes a room and lists it. Two pieces of module state steer this:
 * the rooms forgotten in this run, and the one creation under way.
 */
import { EventType, KnownMembership, type MatrixClient, Preset, type Room, Visibility } from "matrix-js-sdk";
import { changeAccountData } from "../app/client/changeAccountData.ts";
import { withRateLimitRetry } from "../app/client/rateLimit.ts";
import { waitForInitialSync } from "../app/client/waitForInitialSync.ts";
import { isRecord } from "../app/values/isRecord.ts";
import { pause } from "../app/waiting/pause.ts";
import { displayNameOrLocalpart } from "../model/people/shortUserId.ts";
import { isDeadEnd } from "../model/rooms/deadEnd.ts";
import { ENCRYPTION_STATE } from "../model/rooms/encryptionState.ts";
import { translate } from "../text/translate.ts";

/*
 * The private chat that users have with themselves: made by them, listed under their own ID among the direct chats,
 * and with nobody else in it or invited.
 */

const CREATION_RUNS = 3;
const CREATION_WAIT_MAX_MS = 10_000;

/** Deleted in this run of the page: not offered again, even while the server still lists them. */
const forgottenRooms = new Set<string>();
let creation: Promise<string> | undefined;

/**
 * Account data can hold anything, so the shape is checked here: a value that is no array gives an
 * empty list, and entries that aren't strings are dropped. For example, ["!a", 5] gives ["!a"].
 */
const directRoomsWith = (content: Record<string, unknown>, userId: string): string[] => {
  const rooms = content[userId];
  return Array.isArray(rooms) ? rooms.filter((room): room is string => typeof room === "string") : [];
};

function ownDirectRooms(client: MatrixClient): string[] {
  const userId = client.getUserId();
  return userId ? directRoomsWith(client.getAccountData(EventType.Direct)?.getContent() ?? {}, userId) : [];
}

export function notesToSelfTitle(client: MatrixClient, knownName?: string): string {
  const userId = client.getUserId() ?? "";
  const name = knownName || client.getUser(userId)?.displayName;
  return translate("shared.notesToSelf", { name: displayNameOrLocalpart(userId, name) });
}

export function isNotesToSelfRoom(client: MatrixClient, room: Room | null | undefined): boolean {
  if (!room || !ownDirectRooms(client).includes(room.roomId)) return false;
  return (
    room.getCreator() === client.getUserId() && room.getJoinedMemberCount() === 1 && room.getInvitedMemberCount() === 0
  );
}

/**
 * Goes through the list in its stored order and gives the first room that fits, so with several
 * the answer stays the same while the order does. A room that the client doesn't know has no
 * membership and is skipped.
 */
export function findNotesToSelfRoom(client: MatrixClient): string | undefined {
  return ownDirectRooms(client).find((roomId) => {
    const room = client.getRoom(roomId);
    const isJoined = room?.getMyMembership() === KnownMembership.Join;
    return isJoined && !isDeadEnd(room) && !forgottenRooms.has(roomId) && isNotesToSelfRoom(client, room);
  });
}

/** For a notes-to-self chat that its user has deleted. */
export async function forgetNotesToSelfRoom(client: MatrixClient, roomId: string): Promise<void> {
  // Noted before the write to the account, so the room is no longer offered while that write runs,
  // or if it fails.
  forgottenRooms.add(roomId);
  const userId = client.getUserId();
  if (!userId) return;
  await changeAccountData(client, EventType.Direct, (content) => {
    const rooms = directRoomsWith(content, userId);
    if (!rooms.includes(roomId)) return undefined;
    const { [userId]: _own, ...others } = content;
    const left = rooms.filter((room) => room !== roomId);
    // When the last room goes, the user's own key goes with it, rather than staying with an empty
    // array. The entries of other people are kept as they are.
    return left.length ? { ...others, [userId]: left } : others;
  });
}

/** The user's notes-to-self chat, made when there is none. Callers at the same time get the same one. */
export async function ensureNotesToSelfRoom(client: MatrixClient): Promise<string> {
  const existing = findNotesToSelfRoom(client);
  if (existing) return existing;
  // The promise is stored before anything is awaited, so a second caller can't start another
  // creation. It is cleared on failure as well as on success: otherwise one failed attempt would
  // be handed to every later caller.
  creation ??= createNotesToSelfRoom(client).finally(() => {
    creation = undefined;
  });
  return await creation;
}

async function createNotesToSelfRoom(client: MatrixClient): Promise<string> {
  const userId = client.getUserId();
  if (!userId) throw new Error("Not signed in");
  // One made on another device may only not have arrived yet.
  await waitForInitialSync(client);
  const existing = findNotesToSelfRoom(client);
  if (existing) return existing;

  const roomId = await createPrivateRoom(client);
  // The list is built from the content passed in, not from what was read before the room was made.
  // Filtering first keeps the new ID from appearing twice.
  await changeAccountData(client, EventType.Direct, (content) => ({
    ...content,
    [userId]: [...directRoomsWith(content, userId).filter((room) => room !== roomId), roomId],
  }));
  return roomId;
}

async function createPrivateRoom(client: MatrixClient): Promise<string> {
  // The loop has no end condition of its own: it ends by returning a room or by throwing. Only a
  // rate limit that names its wait in milliseconds leads to another run. A wait of 60000 is cut to
  // 10000, and on the third run the error is thrown without a pause.
  for (let run = 1; ; run += 1) {
    try {
      const room = await withRateLimitRetry(() =>
        client.createRoom({
          preset: Preset.PrivateChat,
          visibility: Visibility.Private,
          is_direct: true,
          invite: [],
          initial_state: [ENCRYPTION_STATE],
        }),
      );
      return room.room_id;
    } catch (error) {
      const data = isRecord(error) && isRecord(error.data) ? error.data : {};
      const wait = data.errcode === "M_LIMIT_EXCEEDED" ? data.retry_after_ms : undefined;
      if (typeof wait !== "number" || run === CREATION_RUNS) throw error;
      await pause(Math.min(wait, CREATION_WAIT_MAX_MS));
    }
  }
}

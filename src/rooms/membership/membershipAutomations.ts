import {
  ClientEvent,
  EventType,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  type Room,
  RoomEvent,
  RoomStateEvent,
} from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { hasSynced, waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { predecessorsOf } from "../../model/rooms/deadEnd.ts";
import { isInvited, ownMemberEvent } from "../../model/rooms/findDirectChats.ts";
import { isDirectChat } from "../../model/rooms/isDirectChat.ts";
import { acceptInvite, clearDeadInvite, isNotFoundError } from "../direct/acceptInvite.ts";
import { tidyDuplicateDMs } from "../direct/duplicateChats.ts";
import { holdsUnsent, moveStrandedMessages } from "../direct/strandedMessages.ts";
import { assessInvite } from "./assessInvite.ts";
import { AUTO_JOIN_MAX_ATTEMPTS, LEFT_ROOMS_EVENT_TYPE, readLeftRooms, shouldAutoJoin } from "./membershipRules.ts";

const LEFT_ROOMS_MAX = 500;
const TIDY_AGAIN_MS = 10_000;

interface Run {
  client: MatrixClient;
  /** Oldest first. */
  left: Set<string>;
  assessing: Set<string>;
  failedJoins: Map<string, number>;
}

/**
 * Joins the groups that contacts invite to, and remembers the rooms that the user leaves. It decides only when an answer
 * of the server has been read to its end: the kept copy may not know of a leave or a block. The answer stops it.
 */
export function startMembershipAutomations(client: MatrixClient): () => void {
  const run: Run = { client, left: new Set(), assessing: new Set(), failedJoins: new Map() };
  let due = true;
  let stopped = false;
  let tidyAgain: ReturnType<typeof setTimeout> | undefined;

  const onMembership = (room: Room, membership: string, before?: string) => {
    if (membership === KnownMembership.Invite) due = true;
    const hasLeft = before === KnownMembership.Join && membership === KnownMembership.Leave;
    if (!hasLeft || ownMemberEvent(room)?.getSender() !== room.myUserId) return;
    void rememberLeft(run, room.roomId);
    void leaveReplaced(client, room);
  };
  const onAccountData = (event: MatrixEvent) => {
    if (event.getType() === EventType.Direct) due = true;
  };
  // Whoever comes into a direct chat, or leaves one, may leave words behind in another.
  const onMember = (event: MatrixEvent) => {
    // A first sync tells of thousands.
    const room = due ? null : client.getRoom(event.getRoomId());
    if (room && isDirectChat(room)) due = true;
  };
  const tidy = async () => {
    const again = await tidyDuplicateDMs(client);
    clearTimeout(tidyAgain);
    // The next sync can take half a minute.
    if (again && !stopped) tidyAgain = setTimeout(tidy, TIDY_AGAIN_MS);
  };
  const onSync = () => {
    if (!hasSynced(client)) return;
    moveStrandedMessages(client);
    if (!due) return;
    due = false;
    for (const room of client.getRooms().filter(isInvited)) void considerInvite(run, room);
    void tidy();
  };

  client
    .on(RoomEvent.MyMembership, onMembership)
    .on(ClientEvent.AccountData, onAccountData)
    .on(RoomStateEvent.Members, onMember)
    .on(ClientEvent.Sync, onSync);
  onSync();
  return () => {
    stopped = true;
    clearTimeout(tidyAgain);
    client
      .off(RoomEvent.MyMembership, onMembership)
      .off(ClientEvent.AccountData, onAccountData)
      .off(RoomStateEvent.Members, onMember)
      .off(ClientEvent.Sync, onSync);
  };
}

async function considerInvite({ client, left, assessing, failedJoins }: Run, room: Room): Promise<void> {
  const { roomId } = room;
  const failures = failedJoins.get(roomId) ?? 0;
  if (assessing.has(roomId) || failures >= AUTO_JOIN_MAX_ATTEMPTS) return;
  assessing.add(roomId);
  try {
    if (!shouldAutoJoin(await assessInvite(client, room, left)) || !isInvited(room)) return;
    await acceptInvite(client, roomId);
    failedJoins.delete(roomId);
  } catch (error) {
    const gone = isNotFoundError(error);
    failedJoins.set(roomId, gone ? AUTO_JOIN_MAX_ATTEMPTS : failures + 1);
    if (gone) await clearDeadInvite(client, roomId);
    // The invitation stays on its page, for the user to answer.
    else console.warn("[Invites] Couldn't join a contact's invite:", error);
  } finally {
    assessing.delete(roomId);
  }
}

/**
 * Who has left a chat with another app has left what it replaced as well, which would show up in its place. Where words of
 * the user wait, they say themselves what becomes of those.
 */
async function leaveReplaced(client: MatrixClient, room: Room): Promise<void> {
  try {
    for (const { roomId } of predecessorsOf(room)) {
      if (!holdsUnsent(roomId)) await withRateLimitRetry(() => client.leave(roomId));
    }
  } catch (error) {
    // It is in the list then, and can be left there.
    console.warn("[membership] Couldn't leave a replaced chat:", error);
  }
}

async function rememberLeft({ client, left }: Run, roomId: string): Promise<void> {
  left.delete(roomId);
  left.add(roomId);
  try {
    await waitForInitialSync(client);
    await changeAccountData(client, LEFT_ROOMS_EVENT_TYPE, () => {
      const earlier = readLeftRooms(client).filter((roomId) => !left.has(roomId));
      return { rooms: [...earlier, ...left].slice(-LEFT_ROOMS_MAX) };
    });
  } catch {
    // The write of the next leave carries this room too.
  }
}

import { KnownMembership, type MatrixClient } from "matrix-js-sdk";
import { type ChatListRoom, isUnread } from "../../../model/rooms/chatListRoom.ts";
import { continuationOf, predecessorOf } from "../../../model/rooms/deadEnd.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { isSystemRoom } from "../../../model/rooms/systemRoom.ts";
import type { Touched } from "../../../model/rooms/touchedRooms.ts";
import { isSilentTwin, twinsOf } from "../../direct/silentTwins.ts";
import { holdsUnsent } from "../../direct/strandedMessages.ts";
import { reconcileIncomingInvites } from "../../invitations/incomingInvites.ts";
import { followPendingInvitee, isUnansweredDirectChat } from "../../invitations/outgoingInvites.ts";
import { loadPendingReads, type PendingRead } from "../../readState/pendingReads.ts";
import { buildChatListRow } from "./buildChatListRow.ts";
import { takeAlong } from "./takeAlong.ts";

/** Builds the touched rows again and tells the views once. A run over all also drops kept rooms that are gone. */
export function rebuildChatList(client: MatrixClient, touched: Touched): void {
  const { rooms: before, built } = useRoomsStore.getState();
  const pendingReads = loadPendingReads(client.getSafeUserId());
  const roomIds =
    touched === "all"
      ? new Set([...Object.keys(before), ...client.getRooms().map(({ roomId }) => roomId)])
      : withRelated(client, touched);

  let rooms: Record<string, ChatListRoom> | undefined;
  for (const roomId of roomIds) {
    const row = guardedRow(client, roomId, before[roomId], pendingReads[roomId]);
    if (row === before[roomId]) continue;
    rooms ??= { ...before };
    if (row) rooms[roomId] = row;
    else delete rooms[roomId];
  }
  if (rooms || !built) useRoomsStore.setState({ rooms: rooms ?? before, fromDevice: false, built: true });
  reconcileIncomingInvites(client);
}

/** With the first word in one of two chats with somebody, the other may have to go; so may what a joined room replaces. */
function withRelated(client: MatrixClient, roomIds: ReadonlySet<string>): Set<string> {
  const rooms = [...roomIds].flatMap((roomId) => client.getRoom(roomId) ?? []);
  const related = rooms.flatMap((room) => [...twinsOf(client, room), predecessorOf(room) ?? []].flat());
  return new Set([...roomIds, ...related.map(({ roomId }) => roomId)]);
}

/** Whatever somebody posts into one room, the others go on. */
function guardedRow(
  client: MatrixClient,
  roomId: string,
  before: ChatListRoom | undefined,
  pendingRead: PendingRead | undefined,
): ChatListRoom | undefined {
  try {
    const room = client.getRoom(roomId);
    if (room?.getMyMembership() !== KnownMembership.Join || isSystemRoom(room) || room.isSpaceRoom()) {
      return undefined;
    }
    followPendingInvitee(client, room);
    if (isUnansweredDirectChat(client, room) || isSilentTwin(client, room)) return undefined;
    const row = keepUnchanged(before, buildChatListRow(client, room, before, pendingRead));
    const next = continuationOf(room);
    if (next) takeAlong(room, next);
    // No other row would tell of what is still to be read there, or of the user's words that may not go on in the new one.
    return next && !isUnread(row) && !holdsUnsent(roomId) ? undefined : row;
  } catch (error) {
    console.error("Error updating rooms:", roomId, error);
    return before;
  }
}

/** What says the same as before stays the same object: it is neither drawn nor sealed again. */
function keepUnchanged(before: ChatListRoom | undefined, row: ChatListRoom): ChatListRoom {
  if (!before) return row;
  const [shown, next] = [before.lastMessage, row.lastMessage];
  const samePreview = shown && next && sameFields(shown, next);
  const kept = samePreview ? { ...row, lastMessage: shown } : row;
  return sameFields(before, kept) ? before : kept;
}

function sameFields(one: object, other: object): boolean {
  return [...Object.keys(one), ...Object.keys(other)].every((field) => {
    const [mine, theirs]: unknown[] = [Reflect.get(one, field), Reflect.get(other, field)];
    return mine === theirs || (field === "call" && JSON.stringify(mine) === JSON.stringify(theirs));
  });
}

import { type MatrixClient, MatrixEvent, type Room, type RoomAccountDataEvents } from "matrix-js-sdk";
import { deepCompare } from "matrix-js-sdk/lib/utils.js";
import { oneAfterAnother } from "../waiting/oneAfterAnother.ts";

type Content = Record<string, unknown>;

/** How long the echo of a write may be under way. */
const ECHO_MS = 15_000;

const inTurn = oneAfterAnother();
const recentWrites = new Map<string, readonly { content: object; at: number }[]>();

/**
 * Changes one of the user's records about a room, as `changeAccountData` does for the account. The server confirms such
 * a write before it echoes it, so the room is given the new content here: it holds it when this settles.
 */
export async function changeRoomAccountData<Type extends keyof RoomAccountDataEvents>(
  client: MatrixClient,
  room: Room,
  type: Type,
  change: (content: Content) => RoomAccountDataEvents[Type] | undefined,
): Promise<void> {
  const key = `${room.myUserId} ${room.roomId} ${type}`;
  await inTurn(key, async () => {
    const writes = (recentWrites.get(key) ?? []).filter(({ at }) => Date.now() - at < ECHO_MS);
    const held: Content = room.getAccountData(type)?.getContent() ?? {};
    // The late echo of an earlier write puts an outdated content back into the room.
    const isOwnEcho = writes.some(({ content }) => deepCompare(content, held));
    const content = change(isOwnEcho ? { ...writes.at(-1)?.content } : held);
    if (!content) return;
    await client.setRoomAccountData(room.roomId, type, content);
    recentWrites.set(key, [...writes, { content, at: Date.now() }]);
    room.addAccountData([new MatrixEvent({ type, content, room_id: room.roomId })]);
  });
}

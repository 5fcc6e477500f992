import { EventType, type IContent, type MatrixClient } from "matrix-js-sdk";

/**
 * A room that the user has made, though its making had no answer. Asks the server about all that they are in except the
 * known ones: what broke the line has also stopped the sync.
 */
export async function findOwnRoom(
  client: MatrixClient,
  isKnown: (roomId: string) => boolean,
  isIt: (contentOf: (type: string) => IContent | undefined) => boolean,
): Promise<string | undefined> {
  const { joined_rooms: joined } = await client.getJoinedRooms();
  for (const roomId of joined) {
    if (isKnown(roomId)) continue;
    const state = await client.roomState(roomId);
    const find = (type: string) => state.find((event) => event.type === type && event.state_key === "");
    const isOwn = find(EventType.RoomCreate)?.sender === client.getUserId();
    if (isOwn && isIt((type) => find(type)?.content)) return roomId;
  }
  return undefined;
}

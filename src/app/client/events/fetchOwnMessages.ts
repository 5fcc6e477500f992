import { Direction, EventType, Filter, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";

const PAGE_EVENTS = 50;

/** One page of what the user has written in a room, newest first. Without an `end` there is no more. */
export async function fetchOwnMessages(
  client: MatrixClient,
  roomId: string,
  from: string | undefined,
): Promise<{ events: MatrixEvent[]; end?: string }> {
  const own = new Filter(client.getUserId());
  const types = [EventType.RoomMessage, EventType.RoomMessageEncrypted];
  own.setDefinition({ room: { timeline: { senders: [client.getSafeUserId()], types } } });
  const { chunk, end } = await client.createMessagesRequest(roomId, from ?? null, PAGE_EVENTS, Direction.Backward, own);
  const events = chunk.map(client.getEventMapper());
  await Promise.all(events.map((event) => client.decryptEventIfNeeded(event)));
  return { events, end };
}

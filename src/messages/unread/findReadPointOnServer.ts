import { type IEvent, type MatrixClient, Method } from "matrix-js-sdk";
import { isOthersTopLevelMessage } from "../../app/client/events/eventLookups.ts";
import { READ_AS_MESSAGES } from "../../app/client/events/readAsMessages.ts";

const READ_POINT_PAGE_SIZE = 50;
const MOST_PAGES = 3;
const MESSAGES_ONLY = JSON.stringify({ types: ["m.room.message", "m.room.encrypted", ...READ_AS_MESSAGES] });

/** The message of somebody else that comes before an event: null at the start of the room, nothing if it is too far off. */
export async function findReadPointOnServer(
  client: MatrixClient,
  roomId: string,
  eventId: string,
): Promise<Partial<IEvent> | null | undefined> {
  const room = `/rooms/${encodeURIComponent(roomId)}`;
  const context = `${room}/context/${encodeURIComponent(eventId)}`;
  let from = (await client.http.authedRequest<{ start?: string }>(Method.Get, context, { limit: "0" })).start;
  for (let page = 0; from && page < MOST_PAGES; page += 1) {
    const { chunk = [], end } = await client.http.authedRequest<{ chunk?: Partial<IEvent>[]; end?: string }>(
      Method.Get,
      `${room}/messages`,
      { dir: "b", from, limit: String(READ_POINT_PAGE_SIZE), filter: MESSAGES_ONLY },
    );
    const found = chunk.find((raw) => raw.event_id !== eventId && isOthersTopLevelMessage(raw, client.getSafeUserId()));
    if (found || !end) return found ?? null;
    from = end;
  }
  return undefined;
}

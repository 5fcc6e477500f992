import { type IEvent, type MatrixClient, Method } from "matrix-js-sdk";
import { PREVIEW_EVENT_TYPES } from "./pickPreviewEvent.ts";

export const NEWEST_MESSAGES = 20;

/** What was last said in a room, newest first, as the server has it. */
export async function fetchNewestMessages(client: MatrixClient, roomId: string): Promise<IEvent[]> {
  const { chunk } = await client.http.authedRequest<{ chunk: IEvent[] }>(
    Method.Get,
    `/rooms/${encodeURIComponent(roomId)}/messages`,
    { dir: "b", limit: String(NEWEST_MESSAGES), filter: JSON.stringify({ types: PREVIEW_EVENT_TYPES }) },
  );
  return chunk;
}

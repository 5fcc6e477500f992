import { type IEvent, type MatrixClient, Method } from "matrix-js-sdk";
import { READ_AS_MESSAGES } from "../../../app/client/events/readAsMessages.ts";
import { PREVIEW_EVENT_TYPES } from "./pickPreviewEvent.ts";

export const NEWEST_MESSAGES = 20;

const FILTER = JSON.stringify({ types: [...PREVIEW_EVENT_TYPES, ...READ_AS_MESSAGES] });

/** What was last said in a room, newest first, as the server has it. */
export async function fetchNewestMessages(client: MatrixClient, roomId: string): Promise<IEvent[]> {
  const { chunk } = await client.http.authedRequest<{ chunk: IEvent[] }>(
    Method.Get,
    `/rooms/${encodeURIComponent(roomId)}/messages`,
    { dir: "b", limit: String(NEWEST_MESSAGES), filter: FILTER },
  );
  return chunk;
}

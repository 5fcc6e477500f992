import { ClientPrefix, type Direction, type IEvent, type MatrixClient, Method, RelationType } from "matrix-js-sdk";

export interface EventPage {
  chunk?: readonly (Partial<IEvent> | null)[];
  next_batch?: string;
  /** Missing where the server gives only what relates to the event itself. */
  recursion_depth?: number;
}

/** One page of a room's threads, or of a thread's replies: newest first. */
export function fetchEventPage(
  client: MatrixClient,
  list: { roomId: string; rootId?: string },
  { limit, from }: { limit: number; from?: string },
): Promise<EventPage> {
  const room = `/rooms/${encodeURIComponent(list.roomId)}`;
  const path = list.rootId ? `${room}/relations/${encodeURIComponent(list.rootId)}/m.thread` : `${room}/threads`;
  const query = { limit: String(limit), ...(!list.rootId && { include: "all" }), ...(from && { from }) };
  return client.http.authedRequest<EventPage>(Method.Get, path, query, undefined, { prefix: ClientPrefix.V1 });
}

/** Where a list goes on. A server that leads back to where one has been would never let it end. */
export function placeAfter({ next_batch: next }: EventPage, been: Set<string>): string | undefined {
  if (!next || been.has(next)) return undefined;
  been.add(next);
  return next;
}

/** The reactions to a message and to what relates to it, as the replies of its thread do: newest first. */
export const fetchReactionPage = (client: MatrixClient, roomId: string, eventId: string, from?: string) =>
  fetchFurtherRelations(client, roomId, `${encodeURIComponent(eventId)}/m.annotation/m.reaction`, from);

/** The same for edits. */
export const fetchEditPage = (client: MatrixClient, roomId: string, eventId: string, from?: string) =>
  fetchFurtherRelations(client, roomId, `${encodeURIComponent(eventId)}/${RelationType.Replace}`, from);

function fetchFurtherRelations(client: MatrixClient, roomId: string, what: string, from?: string): Promise<EventPage> {
  const query = { limit: "100", recurse: "true", ...(from && { from }) };
  const path = `/rooms/${encodeURIComponent(roomId)}/relations/${what}`;
  return client.http.authedRequest<EventPage>(Method.Get, path, query, undefined, { prefix: ClientPrefix.V1 });
}

/** A part of a room's history, between two places that the server has named. Without one it goes as far as there is any. */
export interface HistoryPart {
  direction: Direction;
  from?: string;
  to?: string;
}

/** The first messages there that somebody has reacted to. */
export async function fetchReactedIds(
  client: MatrixClient,
  roomId: string,
  { direction, from, to }: HistoryPart,
  limit: number,
): Promise<string[]> {
  const filter = JSON.stringify({ related_by_rel_types: [RelationType.Annotation] });
  const query = { dir: direction, ...(from && { from }), ...(to && { to }), limit: String(limit), filter };
  const path = `/rooms/${encodeURIComponent(roomId)}/messages`;
  const { chunk } = await client.http.authedRequest<{ chunk: IEvent[] }>(Method.Get, path, query);
  return chunk.map((event) => event.event_id);
}

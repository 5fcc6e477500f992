import { ClientPrefix, type IEvent, type MatrixClient, Method } from "matrix-js-sdk";

export interface EventPage {
  chunk?: readonly (Partial<IEvent> | null)[];
  next_batch?: string;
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

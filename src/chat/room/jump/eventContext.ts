import { type IEvent, type MatrixClient, Method } from "matrix-js-sdk";

interface EventContext {
  event?: Partial<IEvent>;
  /** Nearest first. */
  events_before?: Partial<IEvent>[];
  events_after?: Partial<IEvent>[];
  /** Where paging back goes on from the oldest of them. */
  start?: string;
}

/** An event with its neighbours; `limit` counts those before and after together. */
export function fetchEventContext(
  client: MatrixClient,
  roomId: string,
  eventId: string,
  limit: number,
): Promise<EventContext> {
  const path = `/rooms/${encodeURIComponent(roomId)}/context/${encodeURIComponent(eventId)}`;
  return client.http.authedRequest<EventContext>(Method.Get, path, { limit: String(limit) });
}

import { type IEvent, type MatrixClient, Method } from "matrix-js-sdk";
import { getClient } from "../clientState.ts";

const CONTEXT_EVENTS = 50;

interface EventContext {
  event?: Partial<IEvent>;
  /** Nearest first. */
  events_before?: Partial<IEvent>[];
  events_after?: Partial<IEvent>[];
  /** Where paging back goes on from the oldest of them, and paging on from the newest. */
  start?: string;
  end?: string;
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

const PREFETCHED_MS = 3 * 60_000;
/** By room and event. */
const prefetched = new Map<string, { at: number; context: Promise<EventContext> }>();

/** Asks for a message that a push has announced, and for the sync that brings it, before the user opens it. */
export function prefetchEventContext(roomId?: string, eventId?: string): void {
  const client = getClient();
  if (!client || !roomId || !eventId) return;
  for (const [key, { at }] of prefetched) if (Date.now() - at > PREFETCHED_MS) prefetched.delete(key);
  const key = `${roomId}|${eventId}`;
  if (prefetched.has(key)) return;
  const context = fetchEventContext(client, roomId, eventId, CONTEXT_EVENTS);
  prefetched.set(key, { at: Date.now(), context });
  context.catch(() => prefetched.delete(key));
  client.retryImmediately();
}

/** What was asked for ahead, once; else the server's answer now. */
export async function takeEventContext(client: MatrixClient, roomId: string, eventId: string): Promise<EventContext> {
  const key = `${roomId}|${eventId}`;
  const ahead = prefetched.get(key);
  prefetched.delete(key);
  const fresh = () => fetchEventContext(client, roomId, eventId, CONTEXT_EVENTS);
  return ahead && Date.now() - ahead.at <= PREFETCHED_MS ? await ahead.context.catch(fresh) : await fresh();
}

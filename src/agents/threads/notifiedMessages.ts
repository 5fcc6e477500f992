import { type IEvent, type MatrixClient, type MatrixEvent, Method } from "matrix-js-sdk";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { isInService } from "./isInService.ts";

const NOTIFICATIONS = 100;

interface NotificationOfServer {
  room_id: string;
  event: Partial<IEvent>;
}

const requests = new WeakMap<MatrixClient, Promise<readonly MatrixEvent[]>>();

/**
 * The last messages that the user was notified of: among them is what asks for the user, also where the sync has left it
 * out. Those who want them at the same moment share one request.
 */
export function fetchNotifiedMessages(client: MatrixClient): Promise<readonly MatrixEvent[]> {
  const running = requests.get(client);
  if (running) return running;
  const request = fetchAll(client).finally(() => requests.delete(client));
  requests.set(client, request);
  return request;
}

async function fetchAll(client: MatrixClient): Promise<readonly MatrixEvent[]> {
  const { notifications = [] } = await client.http.authedRequest<{ notifications?: NotificationOfServer[] }>(
    Method.Get,
    "/notifications",
    { limit: String(NOTIFICATIONS) },
  );
  const events: MatrixEvent[] = [];
  for (const { room_id: roomId, event } of notifications) {
    if (!isInService(client)) return [];
    events.push(await toClearEvent(client, roomId, event));
  }
  return events;
}

import { type IEvent, type MatrixClient, Method } from "matrix-js-sdk";

/** With its sender, and what it took the place of. `getStateEvent` gives the content alone. */
export function fetchStateEvent(
  client: MatrixClient,
  roomId: string,
  type: string,
  stateKey = "",
): Promise<Partial<IEvent>> {
  const path = `/rooms/${encodeURIComponent(roomId)}/state/${type}/${encodeURIComponent(stateKey)}`;
  return client.http.authedRequest<Partial<IEvent>>(Method.Get, path, { format: "event" });
}

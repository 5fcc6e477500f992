import { type MatrixClient, type MatrixEvent, MatrixEventEvent, RoomEvent } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { editedEventId, redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";

type Watcher = (eventId: string) => void;

const watchersByRoom = new Map<string, Set<Watcher>>();
const followed = new WeakSet<MatrixClient>();

/** Calls back with the ID of each message that was deleted, edited or made readable. The answer ends that. */
export function watchMessageChanges(roomId: string, watcher: Watcher): () => void {
  const client = getClient();
  if (!client) return () => undefined;
  follow(client);
  const watchers = watchersByRoom.get(roomId) ?? new Set();
  watchersByRoom.set(roomId, watchers.add(watcher));
  return () => {
    watchers.delete(watcher);
    if (watchers.size === 0) watchersByRoom.delete(roomId);
  };
}

/** One set of listeners at the client for all that is watched. */
function follow(client: MatrixClient): void {
  if (followed.has(client)) return;
  followed.add(client);
  // A copy that was fetched for a view is decrypted as well: to fetch it anew for that would never end.
  const tellIfHeld = (event: MatrixEvent) => {
    const eventId = event.getId();
    if (eventId && client.getRoom(event.getRoomId())?.findEventById(eventId) === event) tell(event, eventId);
  };
  client.on(RoomEvent.Timeline, (event) => tell(event, redactionTargetId(event) ?? editedEventId(event)));
  client.on(MatrixEventEvent.Replaced, tellIfHeld);
  client.on(MatrixEventEvent.Decrypted, tellIfHeld);
}

function tell(event: MatrixEvent, eventId: string | undefined): void {
  const watchers = eventId && watchersByRoom.get(event.getRoomId() ?? "");
  if (watchers) for (const watcher of watchers) watcher(eventId);
}

import { ClientEvent, ClientPrefix, type MatrixClient, Method, type Room, SyncState } from "matrix-js-sdk";
import { untilAnswered } from "../../../app/client/answers.ts";
import { isRecord } from "../../../app/values/isRecord.ts";

const ROOM_NOT_FOUND_WAIT_MS = 10_000;
/** The first sync may have been under way before the user joined. */
const SYNCS_BEFORE_NOT_FOUND = 2;

interface ArrivalWatch {
  onArrival(room: Room): void;
  /** The room may still arrive after this. */
  onNotFound(): void;
}

/** Waits until the client knows a room, and says when it looks as if it never will. The answer ends the watch. */
export function watchRoomArrival(client: MatrixClient, roomId: string, watch: ArrivalWatch): () => void {
  const ended = new AbortController();
  let waited = false;
  let syncs = 0;
  const waitTimer = setTimeout(() => {
    waited = true;
    checkPatience();
  }, ROOM_NOT_FOUND_WAIT_MS);

  function checkPatience(): void {
    if (waited && syncs >= SYNCS_BEFORE_NOT_FOUND) watch.onNotFound();
  }
  function onSync(state: SyncState): void {
    if (state !== SyncState.Syncing) return;
    syncs += 1;
    checkPatience();
  }
  function onRoom(room: Room): void {
    if (room.roomId !== roomId) return;
    stop();
    watch.onArrival(room);
  }
  async function askServer(): Promise<void> {
    const isOutside = await untilAnswered(() => isKnownOutside(client, roomId), ended.signal);
    if (isOutside && !ended.signal.aborted) watch.onNotFound();
  }
  function stop(): void {
    ended.abort();
    clearTimeout(waitTimer);
    client.off(ClientEvent.Sync, onSync);
    client.off(ClientEvent.Room, onRoom);
  }

  const known = client.getRoom(roomId);
  if (known) {
    onRoom(known);
  } else {
    client.on(ClientEvent.Sync, onSync);
    client.on(ClientEvent.Room, onRoom);
    void askServer();
  }
  return stop;
}

/** Not every server can tell. */
async function isKnownOutside(client: MatrixClient, roomId: string): Promise<boolean> {
  try {
    const path = `/room_summary/${encodeURIComponent(roomId)}`;
    const options = { prefix: ClientPrefix.V1 };
    const summary = await client.http.authedRequest<unknown>(Method.Get, path, undefined, undefined, options);
    const membership = isRecord(summary) && summary.membership;
    return membership !== "join" && membership !== "invite";
  } catch (error) {
    const { errcode, httpStatus: status } = isRecord(error) ? error : {};
    // A server that doesn't know the request may answer 404 too.
    if (errcode === "M_UNRECOGNIZED" || status === 400 || status === 405 || status === 501) return false;
    if (status === 403 || status === 404) return true;
    throw error;
  }
}

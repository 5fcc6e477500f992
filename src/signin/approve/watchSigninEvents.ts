import {
  ClientEvent,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { AGENT_SIGNIN_EVENT_TYPE, SIGNIN_REQUEST_CONTENT_KEY, SIGNIN_RESULT_EVENT_TYPE } from "./signinRequest.ts";

const TYPES = [AGENT_SIGNIN_EVENT_TYPE, SIGNIN_RESULT_EVENT_TYPE];
/** Requests also lapse, which no event tells. */
const CHECK_EVERY_MS = 30_000;

interface SigninWatch {
  /** A request to sign in, or its result. The sync that carries it is still being read. */
  onEvent?(event: MatrixEvent): void;
  /** Time to look at the requests again. A sync without one costs nothing. */
  check(): void;
}

/** Watches for requests to let somebody sign in; gives the function that stops it. */
export function watchSigninEvents(client: MatrixClient, { onEvent, check }: SigninWatch): () => void {
  let news = true;
  const onSync = (state: SyncState, previous: SyncState | null) => {
    if (state !== SyncState.Syncing || (!news && previous === state)) return;
    news = false;
    check();
  };
  const look = (event: MatrixEvent) => {
    // What was encrypted can be anything, also a text.
    const isRequest = event.getContent()[SIGNIN_REQUEST_CONTENT_KEY] !== undefined;
    if (!isRequest && !TYPES.includes(event.getType())) return;
    onEvent?.(event);
    // A new room is listed only when its sync has been read to the end.
    news = true;
    check();
  };
  client.on(RoomEvent.Timeline, look);
  // In an encrypted room, an event can be read only after its sync.
  client.on(MatrixEventEvent.Decrypted, look);
  client.on(ClientEvent.Sync, onSync);
  const timer = setInterval(check, CHECK_EVERY_MS);
  check();
  return () => {
    client.off(RoomEvent.Timeline, look);
    client.off(MatrixEventEvent.Decrypted, look);
    client.off(ClientEvent.Sync, onSync);
    clearInterval(timer);
  };
}

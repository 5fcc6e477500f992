import { ClientEvent, type MatrixEvent, RoomEvent, SyncState } from "matrix-js-sdk";
import { useCallback, useEffect, useRef, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { dismissedPhoneSignins, findOpenPhoneSignin, type PhoneSigninRequest } from "./phoneSigninRequests.ts";
import { SIGNIN_REQUEST_CONTENT_KEY, SIGNIN_RESULT_EVENT_TYPE } from "./signinRequest.ts";

/** Requests also lapse, which no event tells. */
const CHECK_EVERY_MS = 30_000;

/** The request to let another device sign in that now waits for this user, if any. */
export function usePhoneSigninRequest() {
  const userId = useSessionStore((state) => state.userId);
  const clientReady = useSessionStore((state) => state.clientReady);
  const [request, setRequest] = useState<PhoneSigninRequest>();
  /** Keeps a request on the screen that is being answered, or whose answer failed. */
  const held = useRef(false);
  /** The last look found no request, and none has come since: a sync needn't search all rooms again. */
  const nothingOpen = useRef(false);

  const check = useCallback(() => {
    const client = getClient();
    nothingOpen.current = false;
    if (!client || !userId || held.current || client.getSyncState() !== SyncState.Syncing) return;
    const open = findOpenPhoneSignin(client, userId, Date.now());
    nothingOpen.current = !open;
    setRequest((shown) => (shown?.id === open?.id ? shown : open));
  }, [userId]);

  useEffect(() => {
    const client = getClient();
    if (!client || !clientReady) return undefined;
    const onEvent = (event: MatrixEvent) => {
      if (!(SIGNIN_REQUEST_CONTENT_KEY in event.getContent()) && event.getType() !== SIGNIN_RESULT_EVENT_TYPE) return;
      check();
      // A new room is listed only when its sync has been read to the end.
      nothingOpen.current = false;
    };
    const onSync = () => {
      if (!nothingOpen.current) check();
    };
    check();
    client.on(RoomEvent.Timeline, onEvent);
    client.on(ClientEvent.Sync, onSync);
    const timer = setInterval(check, CHECK_EVERY_MS);
    return () => {
      client.off(RoomEvent.Timeline, onEvent);
      client.off(ClientEvent.Sync, onSync);
      clearInterval(timer);
    };
  }, [clientReady, check]);

  /** Not offered again, but on the screen until it's dismissed. */
  function hold(id: string) {
    held.current = true;
    dismissedPhoneSignins.add(id);
  }

  function dismiss(id: string) {
    held.current = false;
    dismissedPhoneSignins.add(id);
    setRequest(undefined);
    check();
  }

  return { request, hold, dismiss };
}

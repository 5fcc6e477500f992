import { SyncState } from "matrix-js-sdk";
import { useCallback, useEffect, useRef, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { dismissedPhoneSignins, findOpenPhoneSignin, type PhoneSigninRequest } from "./phoneSigninRequests.ts";
import { watchSigninEvents } from "./watchSigninEvents.ts";

/** The request to let another device sign in that now waits for this user, if any. */
export function usePhoneSigninRequest() {
  const userId = useSessionStore((state) => state.userId);
  const clientReady = useSessionStore((state) => state.clientReady);
  const [request, setRequest] = useState<PhoneSigninRequest>();
  /** Keeps a request on the screen that is being answered, or whose answer failed. */
  const held = useRef(false);

  const check = useCallback(() => {
    const client = getClient();
    if (!client || !userId || held.current || client.getSyncState() !== SyncState.Syncing) return;
    const open = findOpenPhoneSignin(client, userId, Date.now());
    setRequest((shown) => (shown?.id === open?.id ? shown : open));
  }, [userId]);

  useEffect(() => {
    const client = getClient();
    return client && clientReady ? watchSigninEvents(client, { check }) : undefined;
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

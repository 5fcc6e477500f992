/*
 * Keeps the shown request in step with the rooms: the watcher calls `check`, which finds the open
 * request and passes it to the shared show-and-hold state.
 */
import { SyncState } from "matrix-js-sdk";
import { useCallback, useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { dismissedPhoneSignins, findOpenPhoneSignin, type PhoneSigninRequest } from "./phoneSigninRequests.ts";
import { useShownRequest } from "./useShownRequest.ts";
import { watchSigninEvents } from "./watchSigninEvents.ts";

/** The request to let another device sign in that now waits for this user, if any. */
export function usePhoneSigninRequest() {
  const userId = useSessionStore((state) => state.userId);
  const clientReady = useSessionStore((state) => state.clientReady);
  const { request, show, hold, dismiss } = useShownRequest<PhoneSigninRequest>(dismissedPhoneSignins);

  const check = useCallback(() => {
    const client = getClient();
    // Leaves what is on the screen alone while the client isn't syncing, rather than judging by
    // rooms that may be behind.
    if (!client || !userId || client.getSyncState() !== SyncState.Syncing) return;
    show(findOpenPhoneSignin(client, userId, Date.now()));
  }, [userId, show]);

  useEffect(() => {
    const client = getClient();
    // The returned stop function serves as the effect's cleanup.
    return client && clientReady ? watchSigninEvents(client, { check }) : undefined;
  }, [clientReady, check]);

  return {
    request,
    hold,
    // The order matters: dismissing first releases the hold, which would otherwise keep `check`
    // from showing the next request.
    dismiss(id: string): void {
      dismiss(id);
      check();
    },
  };
}

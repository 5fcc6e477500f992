/*
 * Passes the sign-in requests that a watch finds to the state that decides which one is shown, and
 * hands that state's `request`, `hold` and `dismiss` to the caller. The watch runs from the moment
 * the client is ready until the component goes.
 */
import { useEffect, useRef } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { useShownRequest } from "../../signin/approve/useShownRequest.ts";
import { type ComputerSigninRequest, dismissedComputerSignins } from "./computerSigninRequests.ts";
import { watchComputerSignins } from "./watchComputerSignins.ts";

/** The request of one of the user's agents that now waits for them, if any. Others follow one after another. */
export function useComputerSigninRequest() {
  const clientReady = useSessionStore((state) => state.clientReady);
  const { request, show, hold, dismiss } = useShownRequest<ComputerSigninRequest>(dismissedComputerSignins);
  const checkNow = useRef<() => void>(undefined);

  useEffect(() => {
    const client = clientReady ? getClient() : undefined;
    if (!client) return undefined;
    void useMyAgentsStore.getState().load();
    const { check, stop } = watchComputerSignins(client, show);
    // Kept in a ref, so that `dismiss` reaches the check of the watch that runs now without a
    // render of its own.
    checkNow.current = check;
    return stop;
  }, [clientReady, show]);

  return {
    request,
    hold,
    dismiss(id: string): void {
      dismiss(id);
      // Comes after the dismissal, so that this look already takes it into account and a further
      // request needn't wait for the next event.
      checkNow.current?.();
    },
  };
}

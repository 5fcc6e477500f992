import { useEffect, useRef, useState } from "react";
import { useMyAgentsStore } from "../../agents/mine/myAgentsStore.ts";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { type ComputerSigninRequest, dismissedComputerSignins } from "./computerSigninRequests.ts";
import { watchComputerSignins } from "./watchComputerSignins.ts";

/** The request of one of the user's agents that now waits for them, if any. Others follow one after another. */
export function useComputerSigninRequest() {
  const clientReady = useSessionStore((state) => state.clientReady);
  const [request, setRequest] = useState<ComputerSigninRequest>();
  /** Keeps a request on the screen that is being answered, or whose answer failed. */
  const held = useRef(false);
  const checkNow = useRef<() => void>(undefined);

  useEffect(() => {
    const client = clientReady ? getClient() : undefined;
    if (!client) return undefined;
    void useMyAgentsStore.getState().load();
    const { check, stop } = watchComputerSignins(client, (open) => {
      if (!held.current) setRequest((shown) => (shown?.id === open?.id ? shown : open));
    });
    checkNow.current = check;
    return stop;
  }, [clientReady]);

  /** Not offered again, but on the screen until it's dismissed. */
  function hold(id: string) {
    held.current = true;
    dismissedComputerSignins.add(id);
  }

  function dismiss(id: string) {
    held.current = false;
    dismissedComputerSignins.add(id);
    setRequest(undefined);
    checkNow.current?.();
  }

  return { request, hold, dismiss };
}

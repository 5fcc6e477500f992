import { useSessionStore } from "../session/sessionStore.ts";
import { getClient, setActiveClient } from "./clientState.ts";
import { releaseRoomStore } from "./roomStore/roomWorker.ts";

/**
 * Takes the page's client out of service, if it has one. Its encryption can't be asked any more: whatever holds on to
 * the client that was ready has to let go, and look for the next one.
 */
export function dropClient(): void {
  const client = getClient();
  if (!client) return;
  client.stopClient();
  releaseRoomStore();
  setActiveClient(undefined);
  useSessionStore.setState({ clientReady: false, cryptoReady: false });
}

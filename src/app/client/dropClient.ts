import type { ClientEvent, MatrixClient, SyncState } from "matrix-js-sdk";
import { sessionSteps, startSteps } from "../session/sessionSteps.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { pause } from "../waiting/pause.ts";
import { getClient, setActiveClient } from "./clientState.ts";
import { releaseRoomStore } from "./roomStore/roomWorker.ts";

const silenced = new WeakSet<MatrixClient>();

/** Whether another tab has taken over from this one. A client that was just starting can still become ready after that. */
export function isSilenced(): boolean {
  const client = getClient();
  return client !== undefined && silenced.has(client);
}

/**
 * Takes the page's client out of service, if it has one. Its encryption can't be asked any more: whatever holds on to
 * the client that was ready has to let go, and look for the next one. Where a silenced client is on show, that waits until
 * the next one has its rooms.
 */
export function dropClient(): void {
  const client = getClient();
  if (!client || (silenced.has(client) && useSessionStore.getState().cryptoReady)) return;
  client.stopClient();
  releaseRoomStore();
  setActiveClient(undefined);
  useSessionStore.setState({ clientReady: false, cryptoReady: false });
  sayStopped(client);
}

/**
 * Ends all that the page's client does, since another tab runs one now. What it knows stays: the views go on showing names,
 * pictures and chats as they were.
 */
export function silenceClient(): void {
  const client = getClient();
  if (!client) return;
  silenced.add(client);
  startSteps(sessionSteps().beforeHandOver, undefined);
  client.stopClient();
  releaseRoomStore();
  // Much asks by a clock of its own. While nothing answers, nothing goes on from there, and nothing fails on the screen.
  // Once the views have let go, all fails at once: whoever waits for an answer may keep others from their turn. It doesn't
  // look like a lost line, over which the library would go on trying for half a minute.
  const letGo = viewsLetGo();
  client.http.opts.fetchFn = async () => {
    await letGo;
    throw new DOMException("Another client has taken over", "AbortError");
  };
  client.getCrypto = () => undefined;
  sayStopped(client);
  // What was under way sets the library's clocks anew as it ends. They would keep the client in memory, with all its rooms.
  void letGo.then(async () => {
    await pause(0);
    client.clientRunning = true;
    client.stopClient();
  });
}

/**
 * The library doesn't say so of a sync that was only starting. Whatever waits for the end would hold up what comes after
 * it, or keep the client in memory. The names stand here as values: the library's own would bring all of it along, also to a
 * page to sign in on.
 */
function sayStopped(client: MatrixClient): void {
  client.emit("sync" as ClientEvent.Sync, "STOPPED" as SyncState.Stopped, null);
}

function viewsLetGo(): Promise<void> {
  return new Promise((resolve) => {
    const stop = useSessionStore.subscribe(({ clientReady }) => {
      if (clientReady) return;
      stop();
      resolve();
    });
  });
}

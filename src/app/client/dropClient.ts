import type { MatrixClient } from "matrix-js-sdk";
import { sessionSteps, startSteps } from "../session/sessionSteps.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { getClient, getLatestClient, setActiveClient } from "./clientState.ts";
import { type EventStep, installOutgoingSteps } from "./outgoingSteps.ts";
import { requireClient } from "./requireClient.ts";
import { releaseRoomStore } from "./roomStore/roomWorker.ts";

/** What the user has started goes on for so long after they have gone to another tab. Some of it takes several requests. */
const FINISHING_MS = 10_000;

const silenced = new WeakSet<MatrixClient>();
/** While the user is in another tab, and has been for some time. */
let holdsRequests = false;

/** Whether another tab has taken over from this one. A client that was just starting can still become ready after that. */
export function isSilenced(client = getClient()): boolean {
  return client !== undefined && silenced.has(client);
}

/**
 * Takes the page's client out of service, if it has one. Its encryption can't be asked any more: whatever holds on to
 * the client that was ready has to let go, and look for the next one. Where a silenced client is on show, that waits until
 * the next one has its rooms.
 */
export function dropClient(): void {
  const client = getLatestClient();
  if (!client) return;
  client.stopClient();
  releaseRoomStore();
  if (isSilenced() && useSessionStore.getState().cryptoReady) return;
  setActiveClient(undefined);
  useSessionStore.setState({ clientReady: false, cryptoReady: false });
}

/**
 * Ends all that the page's client does, since another tab runs one now. What it knows stays: the views go on showing names,
 * pictures and chats as they were. Once the user is back they also go on asking and changing things through it, until the
 * next client has its rooms.
 */
export function silenceClient(): void {
  const client = getLatestClient();
  if (!client) return;
  silenced.add(client);
  startSteps(sessionSteps().beforeHandOver, undefined);
  client.stopClient();
  releaseRoomStore();
  client.http.opts.fetchFn = fetchUnlessAway;
  client.getCrypto = () => undefined;
  installOutgoingSteps(client, { events: [sendWithNextClient], requests: [] });
}

/** The client has its rooms. Whoever still holds the one before it finds them there too. */
export function putIntoUse(client: MatrixClient): void {
  const earlier = getClient();
  if (earlier) earlier.store = client.store;
  setActiveClient(client);
}

/** Keeps the requests of silenced clients back until the user is here again. */
export function holdRequests(userReturns: Promise<void>): void {
  const finishing = setTimeout(() => (holdsRequests = true), FINISHING_MS);
  void userReturns.then(() => {
    clearTimeout(finishing);
    holdsRequests = false;
  });
}

/**
 * Much asks by a clock of its own. While nothing answers, nothing goes on from there, and nothing fails on the screen.
 * Once the views have let go, all fails at once: whoever waits for an answer may keep others from their turn, and what was
 * to be written may be old by then. It doesn't look like a lost line, over which the library would go on trying for half a
 * minute.
 */
async function refuseWhileAway(): Promise<void> {
  if (!holdsRequests) return;
  await viewsLetGo();
  throw new DOMException("Another client has taken over", "AbortError");
}

const fetchUnlessAway: typeof fetch = async (...request) => {
  await refuseWhileAway();
  return await fetch(...request);
};

const sendWithNextClient: EventStep =
  () =>
  async (...args) => {
    await refuseWhileAway();
    const next = await clientInService();
    return await Reflect.apply(next.sendEvent, next, args);
  };

/** For what takes more than requests, such as encryption: a silenced client's place is taken soon after the user is back. */
export async function clientInService(): Promise<MatrixClient> {
  while (isSilenced()) await viewsLetGo();
  return requireClient();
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

import type { MatrixClient } from "matrix-js-sdk";
import type { OutgoingSteps } from "../client/outgoingSteps.ts";
import { useSessionStore } from "./sessionStore.ts";

export interface Leaving {
  userId: string | null;
  /** The server ended the session: the backup code may be the user's only way back to their history. */
  keepBackupCode: boolean;
  /** An earlier page began this clearing, and somebody may sign in while it runs. */
  resumed: boolean;
}

export interface ClearingStep {
  /** For the log. */
  what: string;
  /**
   * Whose it is, which decides whether a resumed clearing may touch it. "session": never, by then it can be the next
   * user's. "user": it is filed under the user's ID, so unless that user is back. "device": while nobody is signed in.
   */
  of: "session" | "user" | "device";
  /** Throws, or answers false, when something is left. */
  clear(leaving: Leaving): unknown;
}

/** What the features do at the moments of a session, each list in its order. */
export interface SessionSteps {
  /** Somebody other than before is the session's user. */
  whenUserChanges: ((userId: string) => unknown)[];
  /** Before a client is made. The start doesn't wait for them. */
  beforeStart: ((userId: string) => unknown)[];
  /** The kept rooms are dropped, to be asked for anew: what else is kept of their messages goes too. The start waits. */
  withKeptRooms: ((userId: string) => unknown)[];
  outgoing: OutgoingSteps;
  /** Once the client knows its rooms, and before the rest of the app may use it. */
  onceRoomsAreHere: ((client: MatrixClient) => unknown)[];
  /** After each sync with the server, until the step has answered true once. */
  afterSyncUntilDone: ((client: MatrixClient) => Promise<boolean>)[];
  /** Another tab takes over, or the page loads anew: what it would go on with, or take with it, is handed on. */
  beforeHandOver: (() => unknown)[];
  /** While this holds, a tab keeps its client although another tab wants it. */
  holdsClient: { now(): boolean; subscribe(onChange: () => void): () => void };
  /** What other devices need from this one before the user signs out; they run side by side. */
  lastUploads: ((client: MatrixClient, limitMs: number) => Promise<unknown>)[];
  clearing: ClearingStep[];
}

let load: (() => Promise<SessionSteps>) | undefined;
let steps: SessionSteps | undefined;

/** The page's boot says where the steps are. They know every feature, so a page to sign in on does without them. */
export function setSessionSteps(loadSteps: () => Promise<SessionSteps>): void {
  load = loadSteps;
  steps = undefined;
}

export function followUserChanges(): void {
  const { userId: present } = useSessionStore.getState();
  if (present) void startUserSteps(present);
  useSessionStore.subscribe(({ userId }, { userId: previous }) => {
    if (userId && userId !== previous) void startUserSteps(userId);
  });
}

async function startUserSteps(userId: string): Promise<void> {
  startSteps((await loadSessionSteps()).whenUserChanges, userId);
}

/** For whoever may be the first to need a step: the start of a client, and the clearing of the device. */
export async function loadSessionSteps(): Promise<SessionSteps> {
  if (!load) throw new Error("The session has not been told of its steps");
  steps ??= await load();
  return steps;
}

/** For whoever has a client: its start has loaded them. */
export function sessionSteps(): SessionSteps {
  if (!steps) throw new Error("The steps of the session have not been loaded");
  return steps;
}

/** Starts the steps in their order. One that fails is the feature's loss, not the session's. */
export function startSteps<Given>(list: ((given: Given) => unknown)[], given: Given): void {
  for (const step of list) {
    (async () => step(given))().catch((error: unknown) => console.error(`[Session] ${step.name} failed:`, error));
  }
}

import { sessionSteps } from "../session/sessionSteps.ts";
import { tabStorage } from "../storage/quietStorage.ts";
import { getStartUnderWay } from "./clientState.ts";
import { dropClient } from "./dropClient.ts";
import { holdByStorage } from "./storageLock.ts";

/*
 * Two clients on the same databases would ruin each other's keys, so only one tab runs one: the tab that the user opened
 * or came back to last. It takes the first lock from the tab before it, which learns by that to stop its client, and
 * then waits for the second, which a tab holds for as long as it has the databases open.
 */
const CURRENT_TAB = "wyndlark-current-tab";
const DATABASES = "wyndlark-databases";
/** A tab that lost its place during a call keeps the client until the call ends. */
const CALL = "wyndlark-call";

/** The system puts tabs to sleep, and those can't let go: after this the databases are taken from them. */
const LET_GO_LIMIT_MS = 5000;
/** Set while a tab loads anew that its user has not come back to. */
const DISPLACED_KEY = "wyndlark-displaced";

let ownership: Promise<void> | undefined;
let displaced = false;
let ownsDatabases = false;
let closeDatabases: () => void;
const databasesClosed = new Promise<void>((resolve) => {
  closeDatabases = resolve;
});

/** Settles once this tab may run the client. In a tab that has lost its place it never does: that one loads anew. */
export function ownClient(): Promise<void> {
  ownership ??= takeClient();
  return ownership;
}

/** Loads the page anew, without taking the client from the tab that the user is in. */
export function reloadBehindOtherTab(): void {
  tabStorage.write(DISPLACED_KEY, "true");
  location.reload();
}

async function takeClient(): Promise<void> {
  await becomeCurrentTab();
  const waitsOn = () => !ownsDatabases && !displaced;
  while (waitsOn()) {
    ownsDatabases = await hold(DATABASES, { signal: AbortSignal.timeout(LET_GO_LIMIT_MS) }, databasesClosed);
    if (ownsDatabases || displaced || (await isCallElsewhere())) continue;
    ownsDatabases = await hold(DATABASES, { steal: true }, databasesClosed);
  }
  if (displaced) await new Promise<never>(() => {});
}

async function becomeCurrentTab(): Promise<void> {
  const cameByItself = tabStorage.read(DISPLACED_KEY) !== null || !document.hasFocus();
  tabStorage.remove(DISPLACED_KEY);
  if (cameByItself) {
    const returned = new AbortController();
    void userReturns().then(() => returned.abort());
    if (await hold(CURRENT_TAB, { signal: returned.signal }, undefined, leaveToOtherTab)) return;
  }
  await hold(CURRENT_TAB, { steal: true }, undefined, leaveToOtherTab);
}

async function leaveToOtherTab(): Promise<void> {
  displaced = true;
  if (isInCall()) {
    void hold(CALL, {}, callEnded());
    const back = await Promise.race([callEnded().then(() => false), userReturns().then(() => true)]);
    if (back) {
      displaced = false;
      await hold(CURRENT_TAB, { steal: true }, undefined, leaveToOtherTab);
      return;
    }
  }
  if (ownsDatabases && getStartUnderWay()) {
    reloadBehindOtherTab();
    return;
  }
  console.info("[Client] Another tab runs the client now");
  dropClient();
  closeDatabases();
  await userReturns();
  location.reload();
}

/** Whether the lock was had. It is held until the given moment, or for as long as the tab lives. */
function hold(name: string, options: LockOptions, until?: Promise<unknown>, onStolen?: () => void): Promise<boolean> {
  if (!navigator.locks) return holdByStorage(name, options, until, onStolen);
  return new Promise((resolve) => {
    let had = false;
    const held = navigator.locks.request(name, options, async () => {
      had = true;
      resolve(true);
      await (until ?? new Promise<never>(() => {}));
    });
    held.catch(() => {
      if (had) onStolen?.();
      else resolve(false);
    });
  });
}

const isInCall = () => sessionSteps().holdsClient.now();

async function isCallElsewhere(): Promise<boolean> {
  // A page without locks is not a secure one, and gets no microphone either.
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.some((lock) => lock.name === CALL);
}

function callEnded(): Promise<void> {
  return new Promise((resolve) => {
    const stop = sessionSteps().holdsClient.subscribe(() => {
      if (isInCall()) return;
      stop();
      resolve();
    });
  });
}

function userReturns(): Promise<void> {
  return new Promise((resolve) => {
    window.addEventListener("focus", () => resolve(), { once: true });
    window.addEventListener("pointerdown", () => resolve(), { once: true });
    document.addEventListener("visibilitychange", () => {
      if (!document.hidden) resolve();
    });
  });
}

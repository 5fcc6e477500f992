import { sessionSteps } from "../session/sessionSteps.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { tabStorage } from "../storage/quietStorage.ts";
import { pause } from "../waiting/pause.ts";
import { withTimeout } from "../waiting/withTimeout.ts";
import { getStartUnderWay } from "./clientState.ts";
import { useConnectionStatusStore } from "./connectionStatusStore.ts";
import { silenceClient } from "./dropClient.ts";
import { freeInStorage, holdByStorage } from "./storageLock.ts";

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
const START_LIMIT_MS = 2000;
/** A tab that loads anew lets go for a moment. After this it counts as closed. */
const LOADING_LIMIT_MS = 5000;
/** Set while a tab loads anew that its user has not come back to. */
const DISPLACED_KEY = "wyndlark-displaced";

let ownership: Promise<void> | undefined;
let ownsDatabases = false;
/** Settles when this tab has become the current one, for the first time or again, with what is aborted when it no longer is. */
let turn: Promise<AbortController> | undefined;
/** How often this tab has taken that place. */
let claims = 0;
let startClient: (() => void) | undefined;

/** Settles once this tab may run the client. */
export function ownClient(): Promise<void> {
  ownership ??= takeClient();
  return ownership;
}

/** Says how this tab starts a client when it is its turn again. */
export function startAtNextTurn(start: () => void): void {
  startClient = start;
}

/** Loads the page anew, without taking the client from the tab that the user is in. */
export function reloadBehindOtherTab(): void {
  tabStorage.write(DISPLACED_KEY, "true");
  location.reload();
}

async function takeClient(): Promise<void> {
  while (!ownsDatabases) {
    const displaced = await (turn ??= firstTurn());
    ownsDatabases = await takeDatabases(displaced.signal);
  }
}

async function firstTurn(): Promise<AbortController> {
  const cameByItself = tabStorage.read(DISPLACED_KEY) !== null || !document.hasFocus();
  tabStorage.remove(DISPLACED_KEY);
  const mustWait = cameByItself && !(await hold(CURRENT_TAB, { ifAvailable: true }));
  return await (mustWait ? nextTurn() : becomeCurrentTab());
}

/** The user comes back to this tab, or the others are closed. */
async function nextTurn(): Promise<AbortController> {
  const come = new AbortController();
  useConnectionStatusStore.setState({ paused: true });
  await Promise.race([userReturns(come.signal), otherTabsClose(come.signal)]);
  useConnectionStatusStore.setState({ paused: false });
  come.abort();
  return await becomeCurrentTab();
}

/**
 * Called in the moment in which the user comes: of two tabs, the one that they came to last must be the last to ask. That
 * goes for the current tab, too. It may not have heard yet that another one has just taken its place.
 */
async function becomeCurrentTab(displaced = new AbortController()): Promise<AbortController> {
  const claim = (claims += 1);
  const come = new AbortController();
  const leave = () => {
    come.abort();
    if (claim === claims) void leaveToOtherTab(displaced);
  };
  void userReturns(come.signal, ["focus"]).then(() => becomeCurrentTab(displaced));
  await hold(CURRENT_TAB, { steal: true }, undefined, leave);
  return displaced;
}

/** Answers whether they were had before another tab took this one's place. */
async function takeDatabases(displaced: AbortSignal): Promise<boolean> {
  const letGo = new Promise((resolve) => displaced.addEventListener("abort", resolve));
  let had = false;
  while (!had && !displaced.aborted) {
    had = await hold(DATABASES, { signal: AbortSignal.timeout(LET_GO_LIMIT_MS) }, letGo, loseDatabases);
    if (had || (await isCallElsewhere()) || displaced.aborted) continue;
    had = await hold(DATABASES, { steal: true }, letGo, loseDatabases);
  }
  return !displaced.aborted;
}

/** They were taken from a tab that slept. A start that goes on there would work on them beside the other tab's client. */
function loseDatabases(): void {
  if (ownsDatabases && getStartUnderWay()) reloadBehindOtherTab();
}

async function leaveToOtherTab(displaced: AbortController): Promise<void> {
  if (isInCall()) {
    void hold(CALL, {}, callEnded());
    const come = new AbortController();
    const back = await Promise.race([callEnded().then(() => false), userReturns(come.signal).then(() => true)]);
    come.abort();
    if (back) return void becomeCurrentTab(displaced);
  }
  turn = nextTurn();
  const lost = claims;
  if (ownsDatabases) {
    // The set-up of the encryption can't go on with another client: it begins anew.
    if (useSessionStore.getState().loginSetupActive || !(await startHasEnded())) {
      // The user may be back by now.
      return claims === lost ? reloadBehindOtherTab() : location.reload();
    }
    console.info("[Client] Another tab runs the client now");
    silenceClient();
    [ownership, ownsDatabases] = [undefined, false];
    void turn.then(() => startClient?.());
  }
  // A start that still waits for the databases goes on waiting, for the next turn.
  displaced.abort();
}

/** A start can't be stopped half way. Most are over before the other tab loses its patience. */
async function startHasEnded(): Promise<boolean> {
  const ending = Promise.allSettled([getStartUnderWay()]);
  return await withTimeout(ending, START_LIMIT_MS, "The start").then(
    () => true,
    () => false,
  );
}

/** Settles in one tab only, which has the place from then on. */
async function otherTabsClose(signal: AbortSignal): Promise<void> {
  do {
    // Those that wait don't keep each other waiting. A tab that takes the place just then has the request fail.
    await (navigator.locks?.request(CURRENT_TAB, { mode: "shared", signal }, () => {}).catch(() => {}) ??
      freeInStorage(CURRENT_TAB, signal));
    await pause(LOADING_LIMIT_MS);
  } while (!signal.aborted && !(await hold(CURRENT_TAB, { ifAvailable: true })));
}

/** Whether the lock was had. It is held until the given moment, or for as long as the tab lives. */
function hold(name: string, options: LockOptions, until?: Promise<unknown>, onStolen?: () => void): Promise<boolean> {
  if (!navigator.locks) return holdByStorage(name, options, until, onStolen);
  return new Promise((resolve) => {
    let had = false;
    const held = navigator.locks.request(name, options, async (lock) => {
      had = lock !== null;
      resolve(had);
      if (had) await (until ?? new Promise<never>(() => {}));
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

function userReturns(signal: AbortSignal, signs = ["focus", "pointerdown", "keydown", "click"]): Promise<void> {
  return new Promise((resolve) => {
    for (const sign of signs) window.addEventListener(sign, () => resolve(), { signal });
    document.addEventListener("visibilitychange", () => document.hidden || resolve(), { signal });
  });
}

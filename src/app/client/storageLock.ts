import { deviceStorage } from "../storage/quietStorage.ts";
import { pause } from "../waiting/pause.ts";

/*
 * Browsers offer their locks to secure pages only. Over plain HTTP a lock is an entry in local storage that names its
 * holder, and the other tabs hear of each change. The entry of a tab that crashed stays, until somebody takes it.
 */
const THIS_TAB = String(Math.random());

/** Of two tabs that write at once, both know after this which was the later. */
const SETTLING_MS = 100;

const keyOf = (name: string) => `${name}-holder`;
const isFree = (holder: string | null) => holder === null;
const isElsewhere = (holder: string | null) => holder !== null && holder !== THIS_TAB;

/** Whether the lock was had. It is held until the given moment, or for as long as the page lives. */
export async function holdByStorage(
  name: string,
  { steal, ifAvailable, signal }: LockOptions,
  until?: Promise<unknown>,
  onStolen?: () => void,
): Promise<boolean> {
  const key = keyOf(name);
  const release = () => {
    if (deviceStorage.read(key) === THIS_TAB) deviceStorage.remove(key);
  };
  addEventListener("pagehide", release);
  if (steal) deviceStorage.write(key, THIS_TAB);
  else {
    do {
      if (ifAvailable && !isFree(deviceStorage.read(key))) return false;
      if (!(await whenHolder(key, isFree, signal))) return false;
      deviceStorage.write(key, THIS_TAB);
      await pause(SETTLING_MS);
    } while (isElsewhere(deviceStorage.read(key)));
  }
  void until?.then(release);
  if (onStolen) void whenHolder(key, isElsewhere).then(onStolen);
  return true;
}

/** Settles once nobody holds the lock, and leaves it so. */
export async function freeInStorage(name: string, signal: AbortSignal): Promise<void> {
  await whenHolder(keyOf(name), isFree, signal);
}

/** False when the wait was given up. */
function whenHolder(key: string, fits: (holder: string | null) => boolean, signal?: AbortSignal): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (found: boolean) => {
      removeEventListener("storage", look);
      resolve(found);
    };
    // Not the event's value: of two tabs that write at once, only the one that was overwritten has lost.
    const look = () => {
      if (fits(deviceStorage.read(key))) end(true);
    };
    addEventListener("storage", look);
    signal?.addEventListener("abort", () => end(false));
    look();
  });
}

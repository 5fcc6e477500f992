import { deviceStorage } from "../storage/quietStorage.ts";

/*
 * Browsers offer their locks to secure pages only. Over plain HTTP a lock is an entry in local storage that names its
 * holder, and the other tabs hear of each change. The entry of a tab that crashed stays, until somebody takes it.
 */
const THIS_TAB = String(Math.random());

/** Whether the lock was had. It is held until the given moment, or for as long as the page lives. */
export async function holdByStorage(
  name: string,
  { steal, signal }: LockOptions,
  until?: Promise<unknown>,
  onStolen?: () => void,
): Promise<boolean> {
  const key = `${name}-holder`;
  if (!steal && !(await whenHolder(key, (holder) => holder === null, signal))) return false;
  deviceStorage.write(key, THIS_TAB);

  const release = () => {
    if (deviceStorage.read(key) === THIS_TAB) deviceStorage.remove(key);
  };
  addEventListener("pagehide", release);
  void until?.then(release);
  if (onStolen) void whenHolder(key, (holder) => holder !== null && holder !== THIS_TAB).then(onStolen);
  return true;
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

import { getClient } from "../app/client/clientState.ts";

/** An opened notification whose message shows sooner than this is not worth a report. */
export const ALERT_OPEN_SLOW_MS = 2500;
/** After this long the message counts as not shown. */
export const ALERT_OPEN_TIMEOUT_MS = 30_000;
const PROBE_MIN_INTERVAL_MS = 20_000;

let lastProbe = -PROBE_MIN_INTERVAL_MS;

/** Wakes a connection that the phone has put to sleep, before the user opens the message that just came. */
export function probeHomeserver(clock: () => number = () => performance.now()): void {
  const homeserver = getClient()?.getHomeserverUrl();
  const now = clock();
  if (!homeserver || now - lastProbe < PROBE_MIN_INTERVAL_MS) return;
  lastProbe = now;
  void fetch(`${homeserver.replace(/\/+$/, "")}/_matrix/client/versions`, { cache: "no-store" }).catch(() => {});
}

const CLIENT_API = /^\/_matrix\/client\/(?:(?:v\d+|r0|unstable)\/)?/;
const NAMES_SOMETHING = /^(?:[!$@#%]|[\w-]{16,}$)/;

/** The shape of a request for reports: what was asked, without the rooms, people, files and tokens in it. */
export function maskRequestPath(address: string): string {
  try {
    const path = new URL(address, location.href).pathname.replace(CLIENT_API, "");
    const segments = path
      .split("/")
      .map((segment) => (NAMES_SOMETHING.test(decodeURIComponent(segment)) ? "…" : segment));
    return segments.join("/");
  } catch {
    return "?";
  }
}

let cancelRunningWatch: (() => void) | undefined;

/** Ends the watch over an opened notification, if one runs. */
export function cancelAlertOpenWatch(): void {
  const cancel = cancelRunningWatch;
  cancelRunningWatch = undefined;
  cancel?.();
}

/** The watch that runs from now on, in place of any other; nothing when it has ended. */
export function setAlertOpenWatch(cancel: (() => void) | undefined): void {
  if (cancel) cancelAlertOpenWatch();
  cancelRunningWatch = cancel;
}

/*
 * Measures the time from a tap on a notification until an element with the event's id is on the
 * page. Meanwhile background fetches are held, and two recorders note requests and sync states for
 * the report. One watch runs at a time: `openWatch.ts` keeps its `finish`, and success, timeout
 * and a newer tap all end it through there.
 */
import { ClientEvent, type SyncState } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { Push } from "../../app/native/plugins.ts";
import { IS_ANDROID } from "../../app/platform.ts";
import { holdBackgroundFetches, releaseBackgroundFetches } from "../../app/waiting/backgroundFetchGate.ts";
import { withTimeout } from "../../app/waiting/withTimeout.ts";
import {
  ALERT_OPEN_SLOW_MS,
  ALERT_OPEN_TIMEOUT_MS,
  cancelAlertOpenWatch,
  maskRequestPath,
  setAlertOpenWatch,
} from "../openWatch.ts";

const NETWORK_ANSWER_MS = 1000;
/** A request that was under way when the user tapped tells something too. */
const EARLIER_REQUESTS_MS = 1000;
const REPORTED_REQUESTS = 25;

/** Watches how long the chat takes to show the message of a notification that the user tapped, and reports a slow one. */
export function reportAlertOpenTiming(eventId: string | undefined): void {
  // Comes first, also for a tap without an event id: the older watch has to release its hold on
  // the background fetches before this one takes its own.
  cancelAlertOpenWatch();
  if (!eventId || !("MutationObserver" in window)) return;
  holdBackgroundFetches();
  const begin = performance.now();
  const requests = watchRequests(begin);
  const syncStates = watchSync(begin);
  const selector = `[data-event-id="${CSS.escape(eventId)}"]`;

  // Uses `observer` and `timer` from further down, so it is handed out only once both exist.
  const finish = () => {
    releaseBackgroundFetches();
    requests.stop();
    syncStates.stop();
    observer.disconnect();
    clearTimeout(timer);
  };
  const end = (shown: boolean) => {
    // Ends the watch by way of `finish`.
    cancelAlertOpenWatch();
    const elapsed = Math.round(performance.now() - begin);
    // A message shown after 1800ms goes unreported, one after 2500ms is reported, and a timeout is
    // reported in any case.
    if (!shown || elapsed >= ALERT_OPEN_SLOW_MS) void report(elapsed, shown, syncStates.seen, requests.seen);
  };
  const look = () => document.querySelector(selector) && end(true);
  const observer = new MutationObserver(look);
  const timer = setTimeout(() => end(false), ALERT_OPEN_TIMEOUT_MS);
  setAlertOpenWatch(finish);
  observer.observe(document.body, { childList: true, subtree: true });
  // The message may be there already, and the observer tells only of later changes. `finish` must
  // be registered by now, or `end` would stop nothing.
  look();
}

interface Records {
  seen: string[];
  stop(): void;
}

function watchRequests(begin: number): Records {
  const seen: string[] = [];
  const observer = new PerformanceObserver((list) => {
    for (const { name, startTime, duration } of list.getEntries()) {
      // Times count from the tap: a request that began 400ms before it and took 700ms reads
      // `-400→300`, while one that began 1200ms before is left out.
      if (!/\/_(matrix|synapse)\//.test(name) || startTime < begin - EARLIER_REQUESTS_MS) continue;
      const start = Math.round(startTime - begin);
      seen.push(`${maskRequestPath(name)} ${start}→${Math.round(start + duration)}`);
    }
  });
  observer.observe({ type: "resource" });
  return { seen, stop: () => observer.disconnect() };
}

function watchSync(begin: number): Records {
  const seen: string[] = [];
  const client = getClient();
  const note = (state: SyncState) => void seen.push(`${Math.round(performance.now() - begin)} ${state}`);
  client?.on(ClientEvent.Sync, note);
  return { seen, stop: () => void client?.off(ClientEvent.Sync, note) };
}

async function report(elapsed: number, shown: boolean, sync: string[], requests: string[]): Promise<void> {
  const message = shown
    ? `The alert's message showed ${elapsed}ms after the tap`
    : `The alert's message didn't show in ${elapsed}ms`;
  // The report waits a second at most for this, and goes out without it on failure.
  const network = IS_ANDROID
    ? await withTimeout(Push.network(), NETWORK_ANSWER_MS, "The network's kind").catch(() => undefined)
    : undefined;
  reportClientError("alert-open-slow", message, {
    sync: sync.join(" | "),
    requests: requests.slice(-REPORTED_REQUESTS).join(" | "),
    online: navigator.onLine,
    network: network && `${network.transport}, VPN ${network.vpn}`,
  });
}

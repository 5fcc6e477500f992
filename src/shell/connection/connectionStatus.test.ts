/*
 * Runs the connection status machine through timed sequences of sync states and of device, server
 * and page events, and compares the statuses it reports with an expected list. The last test
 * checks the retry on a return to the foreground, with a clock that it moves by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type ConnectionMachine, createConnectionStatus } from "./connectionStatus.ts";
import { createResumeRetry } from "./resumeRetry.ts";

// The fake timers replace Date too, so one wait moves both the machine's timeouts and the
// Date.now() by which it measures the time since a confirmed send.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

type Step = (machine: ConnectionMachine) => void;
const wait =
  (ms: number): Step =>
  () =>
    vi.advanceTimersByTime(ms);
const sync =
  (state: string): Step =>
  (machine) =>
    machine.sync(state);

// Each row holds a title, the steps and the reported statuses in order, where null takes the
// notice away. In the last row ERROR starts the 5000 ms timer, and RECONNECTING at 3000 only
// replaces the waiting status, so "reconnecting" alone is reported at 5000.
test.each<[string, Step[], (string | null)[]]>([
  ["a short glitch", [sync("RECONNECTING"), wait(4900), sync("SYNCING"), wait(9000)], []],
  [
    "an outage and the way back",
    [sync("ERROR"), wait(5000), sync("RECONNECTING"), sync("SYNCING"), wait(1500)],
    ["offline", "reconnecting", "online", null],
  ],
  ["an error soon after a confirmed send", [(m) => m.serverReachable(), sync("ERROR"), wait(5000)], ["reconnecting"]],
  [
    "a device without a network, until the server answers",
    [(m) => m.deviceOffline(), sync("SYNCING"), (m) => m.serverResponded(), wait(1500)],
    ["offline", "online", null],
  ],
  [
    "trouble while hidden earns its grace time again",
    [(m) => m.visibilityChanged(true), sync("ERROR"), wait(9000), (m) => m.visibilityChanged(false), wait(5000)],
    ["offline"],
  ],
  [
    "new trouble right after a recovery",
    [sync("ERROR"), wait(5000), sync("SYNCING"), sync("ERROR"), wait(4900), wait(100)],
    ["offline", "online", "offline"],
  ],
  [
    "a glitch right after a recovery",
    [sync("ERROR"), wait(5000), sync("SYNCING"), sync("RECONNECTING"), sync("SYNCING"), wait(1500)],
    ["offline", "online", null],
  ],
  [
    "the newest trouble after one grace time",
    [sync("ERROR"), wait(3000), sync("RECONNECTING"), wait(2000)],
    ["reconnecting"],
  ],
])("%s", (_, steps, expected) => {
  const shown: (string | null)[] = [];
  const machine = createConnectionStatus((status) => shown.push(status));
  for (const step of steps) step(machine);
  expect(shown).toEqual(expected);
});

test("a return to the foreground retries at once, and once more on a failure soon after", () => {
  const retry = vi.fn();
  let now = 1_000_000;
  const resume = createResumeRetry(retry, undefined, () => now);
  // No return has happened yet, so a failure by itself triggers no retry.
  resume.sync("ERROR");
  expect(retry).toHaveBeenCalledTimes(0);
  resume.returned();
  // Ten seconds lie within the 30-second window: the return and the first failure each retry, and
  // the second failure finds the extra try used up.
  now += 10_000;
  resume.sync("RECONNECTING");
  resume.sync("RECONNECTING");
  expect(retry).toHaveBeenCalledTimes(2);
  resume.returned();
  // Now 31 seconds have passed, so only the return itself adds to the count.
  now += 31_000;
  resume.sync("ERROR");
  expect(retry).toHaveBeenCalledTimes(3);
});

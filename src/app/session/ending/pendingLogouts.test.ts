/*
 * Checks the queue of owed log-outs against a stubbed fetch: which answers settle a log-out, how
 * the retries go on until the queue is empty, and how damaged storage is read.
 */
import { afterEach, expect, test, vi } from "vitest";
import { queueLogout, readPendingLogouts, retryPendingLogouts, revokeToken } from "./pendingLogouts.ts";

afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

test.each([
  [200, true],
  [401, true],
  [429, false],
  [502, false],
])("a log-out answered with %i counts as done: %s", async (status, done) => {
  const request = vi.fn(async () => new Response("{}", { status }));
  vi.stubGlobal("fetch", request);
  await expect(revokeToken({ base: "https://hs/", token: "t" })).resolves.toBe(done);
  expect(request).toHaveBeenCalledWith(
    "https://hs/_matrix/client/v3/logout",
    expect.objectContaining({ keepalive: true }),
  );
});

test("retries what is owed until the server has taken it", async () => {
  vi.useFakeTimers();
  let online = false;
  const request = vi.fn(async () => {
    if (!online) throw new TypeError("Failed to fetch");
    return Response.json({});
  });
  vi.stubGlobal("fetch", request);
  queueLogout({ base: "https://hs", token: "a" });
  queueLogout({ base: "https://hs", token: "b" });
  retryPendingLogouts();
  await vi.advanceTimersByTimeAsync(60_000);
  // Two entries, each tried at the call and again when the minute is up: 2 × 2 = 4 requests. Every
  // one failed, so both entries stay queued.
  expect(request).toHaveBeenCalledTimes(4);
  expect(readPendingLogouts()).toHaveLength(2);

  online = true;
  window.dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(0);
  expect(localStorage.getItem("wyndlark_pending_logouts")).toBeNull();
  await vi.advanceTimersByTimeAsync(300_000);
  // The online event brought two more, 4 + 2 = 6. Five further minutes add none, because the
  // emptied queue stopped the timer.
  expect(request).toHaveBeenCalledTimes(6);
});

test.each(["{", "{}", "null", '[{"base":1}]'])("reads %s as an empty queue", (text) => {
  localStorage.setItem("wyndlark_pending_logouts", text);
  expect(readPendingLogouts()).toEqual([]);
});

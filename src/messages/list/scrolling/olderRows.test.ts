/*
 * Runs the loader of older rows on fake timers against scripted answers and compares the seconds
 * at which it asked.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { loadOlderRowsFrom, type LoadReason } from "./olderRows.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A list that asks again whenever it may, if `lacks` is given. The server answers from a script, and then fails. */
function list(answers: ("rows" | "nothing" | "start" | "fails")[], lacks?: LoadReason) {
  const began = Date.now();
  const state = { rows: 0, nearTop: true, seconds: [] as number[] };
  const loadMore = async () => {
    // Quarters of a second are fine enough for the shortest pause, 250 ms, and swallow the few
    // milliseconds that timers add.
    state.seconds.push(Math.round((Date.now() - began) / 250) / 4);
    const answer = answers.shift() ?? "fails";
    if (answer === "fails") throw new Error("No history");
    if (answer === "rows") state.rows += 1;
    return answer !== "start";
  };
  const older = loadOlderRowsFrom({
    loader: () => loadMore,
    rowCount: () => state.rows,
    isNearTop: () => state.nearTop,
    onChange: () => {},
    onRetry: () => {},
    onIdle: () => lacks && older.load(lacks),
  });
  // The same state object is returned with load and stop added, so a test that sets nearTop
  // changes what the loader reads.
  return Object.assign(state, older);
}

// The third case: a failure at 0 waits 1 s, nothing at 1 waits 2 s, rows at 3 reset the pause and
// let the search ask at once, and that failure waits 1 s until 4.
test.each<[string, LoadReason, Parameters<typeof list>[0], number[]]>([
  ["a user at the top", "scroll", [], [0, 1, 3, 7, 15, 31, 61, 91]],
  ["a search", "search", [], [0, 1, 3, 7, 15, 31, 61, 91]],
  ["a search that gets on in between", "search", ["fails", "nothing", "rows", "fails", "start"], [0, 1, 3, 3, 4]],
  ["a short list", "fill", ["nothing", "fails", "fails", "start"], [0, 0.25, 1.25, 3.25]],
])("%s asks with growing pauses", async (_, reason, answers, seconds) => {
  const older = list(answers, reason === "scroll" ? undefined : reason);
  older.nearTop = reason === "scroll";
  older.load(reason);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(older.seconds).toEqual(seconds);
});

test("a turning wheel asks once a second, and nobody asks for a user who has left the top", async () => {
  const older = list([]);
  // 90 events, 16 ms apart, last 1.44 s: enough for a second load at 1 s, while the next pause
  // runs until 3 s.
  for (let event = 0; event < 90; event += 1) {
    older.load("scroll");
    await vi.advanceTimersByTimeAsync(16);
  }
  older.nearTop = false;
  await vi.advanceTimersByTimeAsync(100_000);
  expect(older.seconds).toEqual([0, 1]);
});

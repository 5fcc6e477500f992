/*
 * Checks the queue's order and limit with jobs that last until the test ends them.
 */
import { expect, test, vi } from "vitest";
import { queueHistoryJob } from "./historyQueue.ts";

test("four rooms are paged at once: those without a preview first, an empty one too, the most recent before others", async () => {
  const started: string[] = [];
  const ends: (() => void)[] = [];
  const queue = (name: string, urgent: boolean, activeAt: number) => {
    const run = () => new Promise<void>((end) => void (started.push(name), ends.push(end)));
    queueHistoryJob(name, { urgent, activeAt, run });
  };
  queue("confirming", false, 9000);
  // The score counts this time as 0, yet urgency still lifts it above 9000.
  queue("empty", true, Number.MIN_SAFE_INTEGER);
  queue("old", true, 1);
  queue("new", true, 2);
  queue("as new", true, 2);

  await Promise.resolve();
  expect(started).toEqual(["new", "as new", "old", "empty"]);
  // One ended job frees a place for the fifth.
  ends[0]?.();
  await vi.waitFor(() => expect(started[4]).toBe("confirming"));
});

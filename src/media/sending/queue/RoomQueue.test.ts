/*
 * Checks in which order and at which second RoomQueue tries its jobs, on a faked clock. Made-up
 * jobs note each try in a shared list, then fail or succeed as told; a test adds them, moves the
 * clock on and compares the list or its joined text.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { FileGoneError } from "../../../app/client/sending/isRefusal.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { RoomQueue, type SendJob, type Turn } from "./RoomQueue.ts";

let queue: RoomQueue;
/** Each try as "job@second". */
let tries: string[];
let began: number;

const NO_LINE = new Error("fetch failed");
/**
 * Promises settle along the way too, so even zero seconds lets a try that has just started run to
 * its end.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);

/** Its tries end with the given errors, one each, and then well. */
function job(txnId: string, errors: unknown[] = [], work?: (turn: Turn) => Promise<void>): SendJob {
  return {
    txnId,
    async send(turn) {
      tries.push(`${txnId}@${(Date.now() - began) / 1000}`);
      await work?.(turn);
      if (errors.length > 0) throw errors.shift();
    },
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  began = Date.now();
  tries = [];
  queue = new RoomQueue();
  queue.open();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a failing message is tried ever more rarely, and what is written meanwhile waits behind it", async () => {
  queue.add(
    job(
      "one",
      Array.from({ length: 7 }, () => NO_LINE),
    ),
  );
  await seconds(2);
  queue.add(job("two", [NO_LINE]));
  await seconds(300);
  // The rests are 3, 6, 12, 24 and 48 seconds, then 60 twice. Sending the first message resets the
  // count of failures, so the second rests only 3 seconds.
  expect(tries.join(" ")).toBe("one@0 one@3 one@9 one@21 one@45 one@93 one@153 one@213 two@213 two@216");
});

test.each([
  [{ httpStatus: 400 }, "final"],
  [{ httpStatus: 403 }, "final"],
  [{ httpStatus: 404, errcode: "M_NOT_FOUND" }, "final"],
  [{ httpStatus: 413 }, "final"],
  [new FileGoneError(), "final"],
  [{ httpStatus: 401 }, "passing"],
  [{ httpStatus: 404 }, "passing"],
  [{ httpStatus: 408 }, "passing"],
  [{ httpStatus: 425 }, "passing"],
  [{ httpStatus: 429 }, "passing"],
  [{ httpStatus: 502 }, "passing"],
])("%o is %s", async (error, kind) => {
  queue.add(job("one", [error]));
  queue.add(job("two"));
  await seconds(10);
  expect(tries.join(" ")).toBe(kind === "final" ? "one@0 two@0" : "one@0 one@3 two@3");
});

test("without a network nothing is tried until the queue is woken", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  queue.add(job("one", [NO_LINE]));
  await seconds(600);
  queue.wake();
  await seconds(0);
  expect(tries).toEqual(["one@0", "one@600"]);
});

test("a removed job never starts, is told when it runs, and holds nobody back", async () => {
  let signal: AbortSignal | undefined;
  queue.add(job("running", [NO_LINE], (turn) => ((signal = turn.signal), pause(5000))));
  queue.add(job("waiting"));
  queue.add(job("failing", [NO_LINE]));
  queue.add(job("last"));
  queue.remove("waiting");
  // Removing the first job wakes the queue, so the next starts at second 0 while this one still
  // pauses. Its error at second 5 comes after the abort and causes no rest.
  queue.remove("running");
  await seconds(1);
  queue.remove("failing");
  await seconds(100);
  expect(signal?.aborted).toBe(true);
  expect(tries).toEqual(["running@0", "failing@0", "last@1"]);
});

test("only a long upload is overtaken, and never by what belongs after it", async () => {
  queue.add(job("hanging", [], () => pause(70_000)));
  queue.add(job("video", [], (turn) => turn.longWork(pause(100_000))));
  queue.add({ ...job("caption"), belongsAfter: (txnId) => txnId === "video" });
  queue.add(job("other"));
  await seconds(200);
  // The first job doesn't use longWork, so it blocks for its full 70 seconds. The video is
  // overtaken 60 seconds after its start; the caption is passed over then, and goes when the video
  // ends at 170.
  expect(tries).toEqual(["hanging@0", "video@70", "other@130", "caption@170"]);
});

test("what an earlier page left goes first, and nothing before the queue opens or after it closes", async () => {
  queue = new RoomQueue();
  queue.add(job("new", [NO_LINE]));
  queue.add(job("old"), "earlier");
  queue.wake();
  await seconds(5);
  queue.open();
  await seconds(1);
  // The next try of the failed job was due at second 8; closing at 6 cancels it.
  queue.close();
  await seconds(100);
  expect(tries).toEqual(["old@5", "new@5"]);
});

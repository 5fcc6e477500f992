/*
 * Runs the receipt sender on a fake clock that starts at 0, so that its waits can be checked to
 * the half second.
 */
import { onlineManager } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { makeReceiptSender } from "./receiptSender.ts";

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => vi.useRealTimers());

test("a failing receipt is tried again, at once when the line is back, and not once the user has looked away", async () => {
  const tries: number[] = [];
  const sender = makeReceiptSender();
  const fail = async () => {
    tries.push(Date.now() / 1000);
    throw new Error("Offline");
  };
  sender.request(fail);
  sender.request(fail);
  await vi.advanceTimersByTimeAsync(5000);
  onlineManager.setOnline(false);
  await vi.advanceTimersByTimeAsync(600_000);
  onlineManager.setOnline(true);
  await vi.advanceTimersByTimeAsync(3000);
  sender.cancel();
  await vi.advanceTimersByTimeAsync(200_000);
  // Two requests settle into one try at 0.5, and the waits then double: 1, 2, 4. The line is back
  // at 605, which brings a try without any wait.
  expect(tries).toEqual([0.5, 1, 2, 4, 605]);
});

test("what is read while a receipt is still on its way gets one of its own", async () => {
  const sent: string[] = [];
  const sender = makeReceiptSender();
  const slowly = (eventId: string) => async () => {
    await new Promise((answered) => setTimeout(answered, 3000));
    sent.push(eventId);
  };
  // Goes out at 0.5 and is answered at 3.5, so the cancelling at 1 comes too late for it. The
  // second finds it in flight at 1.5, and settles anew after the answer.
  sender.request(slowly("first"));
  await vi.advanceTimersByTimeAsync(1000);
  sender.cancel();
  sender.request(slowly("second"));
  await vi.advanceTimersByTimeAsync(20_000);
  expect(sent).toEqual(["first", "second"]);
});

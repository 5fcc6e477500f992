/*
 * Pins the form of transaction IDs, and their order when the clock jumps back.
 */
import { expect, test, vi } from "vitest";
import { compareTransactionIds } from "./compareTransactionIds.ts";
import { transactionIds } from "./transactionIds.ts";

test("IDs carry their time, the client's digits and a counter", () => {
  const next = transactionIds();
  // The client's digits fill exactly six places, so whatever follows them is the counter: 0, then
  // 1.
  const [first, second] = [next(), next()].map((id) => /^m(\d{13})\.(\d{6})(\d+)$/.exec(id)?.slice(2));
  expect(first?.[1]).toBe("0");
  expect(second).toEqual([first?.[0], "1"]);
});

test("a clock that is set back doesn't shuffle what is written", () => {
  const next = transactionIds();
  const first = next();
  vi.spyOn(Date, "now").mockReturnValueOnce(Date.now() - 3_600_000);
  expect(compareTransactionIds(first, next())).toBeLessThan(0);
});

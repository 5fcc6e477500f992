import { expect, test } from "vitest";
import { transactionIds } from "./transactionIds.ts";

test("IDs carry their time, the client's digits and a counter", () => {
  const next = transactionIds();
  const [first, second] = [next(), next()].map((id) => /^m(\d{13})\.(\d{6})(\d+)$/.exec(id)?.slice(2));
  expect(first?.[1]).toBe("0");
  expect(second).toEqual([first?.[0], "1"]);
});

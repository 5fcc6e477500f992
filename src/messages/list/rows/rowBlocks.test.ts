/*
 * Checks that sorting a changed list leaves the rows in order, makes no oversized block and keeps
 * the surviving rows under their old block ids.
 */
import { expect, test } from "vitest";
import { keepRowsInBlocks } from "./rowBlocks.ts";

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index);

test.each([
  ["older rows", range(-50, 80)],
  ["newer rows", range(0, 130)],
  ["rows in a gap", [...range(0, 11), 10.1, 10.2, ...range(11, 40), 39.5, ...range(40, 80)]],
  ["fewer rows", range(1, 80).filter((row) => row !== 40)],
])("with %s, the others stay in their blocks", (_, rows) => {
  const sort = keepRowsInBlocks(String);
  const before = sort(range(0, 80));
  const after = sort(rows);
  expect(after.flatMap((block) => block.rows)).toEqual(rows);
  // In the gap case 10.1 and 10.2 join the 40 rows of their block, hence 42, while 39.5 follows
  // that block's last row and starts a new one.
  expect(Math.max(...after.map((block) => block.rows.length))).toBeLessThanOrEqual(42);
  for (const { id, rows: kept } of before) {
    const now = after.find((block) => block.id === id)?.rows;
    expect(now).toEqual(expect.arrayContaining(kept.filter((row) => rows.includes(row))));
  }
});

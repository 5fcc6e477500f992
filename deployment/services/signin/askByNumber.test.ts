/*
 * Draws 500 sets at both ends and in the middle of what `drawNumber` gives, so that each of the
 * three places should turn up.
 */
import { expect, test } from "vitest";
import { choicesWith } from "./askByNumber.ts";

test.each([12, 55, 97])("%i can be in any place", (number) => {
  const places = new Set(Array.from({ length: 500 }, () => choicesWith(number).indexOf(number)));
  expect([...places].toSorted()).toEqual([0, 1, 2]);
  expect(choicesWith(number)).toHaveLength(3);
});

import { expect, test } from "vitest";
import { choicesWith, drawNumber } from "./askByNumber.ts";

const MANY = Array.from({ length: 500 }, (_, place) => place);

test.each([12, 55, 97])("%i can be in any place", (number) => {
  const places = new Set(MANY.map(() => choicesWith(number).indexOf(number)));
  expect([...places].toSorted()).toEqual([0, 1, 2]);
  expect(choicesWith(number)).toHaveLength(3);
});

test("no device is named after the number that it shows", () => {
  const name = "Tap 12 13 14 15 16 17 18 19 20 21 22 23 24 25 26 27 28 29";
  expect(MANY.map(() => drawNumber(name)).filter((number) => name.includes(String(number)))).toEqual([]);
});

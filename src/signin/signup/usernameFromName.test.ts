/*
 * Pins how a person's name becomes a username and how the numbered alternatives are built. The
 * table holds just the characters that the cases use, so no real pinyin table is loaded.
 */
import { expect, test } from "vitest";
import { usernameCandidates, usernameSlug } from "./usernameFromName.ts";

const table = new Map(Object.entries({ 张: "zhang", 三: "san", 欧: "ou", 阳: "yang", 娜: "na" }));

// Cutting comes before the last hyphen is dropped: 29 letters and " bc" become 29 letters and
// "-bc", are cut to 30 characters, then lose the hyphen left at the end.
test.each([
  ["张三", "zhangsan"],
  ["欧阳娜娜", "ouyang-nana"],
  ["欧阳张三娜", "ouyang-zhangsanna"],
  ["Ann 张三", "ann-zhangsan"],
  ["José Núñez", "jose-nunez"],
  [" - Ann - ", "ann"],
  ["Ａｎｎ ①", "ann-1"],
  ["a".repeat(40), "a".repeat(30)],
  [`${"a".repeat(29)} bc`, "a".repeat(29)],
  ["", null],
  ["x", null],
  ["🙂!", null],
  ["Admin", null],
  ["Wyndlark System", null],
  ["U 123", null],
  ["2024", null],
])("the name %j gives the username %j", (name, slug) => {
  expect(usernameSlug(name, table)).toBe(slug);
});

test("taken names go on with a number and stay within the length", () => {
  // Exactly 30 characters. For "-2" the slug is cut to 28, which ends in a hyphen that goes too;
  // "-10" leaves room for 27 letters, "-999" for 26.
  const slug = `${"a".repeat(27)}-bc`;
  const candidates = [...usernameCandidates(slug)];
  expect(candidates).toHaveLength(999);
  expect(candidates.slice(0, 2)).toEqual([slug, `${"a".repeat(27)}-2`]);
  expect(candidates[9]).toBe(`${"a".repeat(27)}-10`);
  expect(candidates.at(-1)).toBe(`${"a".repeat(26)}-999`);
});

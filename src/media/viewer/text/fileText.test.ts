/*
 * Pins down how file text is decoded, counted, indented and cut into blocks, with inputs at the
 * edges of each rule.
 */
import { expect, test } from "vitest";
import { countTextLines, decodeTextIfNotBinary } from "./fileText.ts";
import { prettyPrintJson } from "./prettyPrintJson.ts";
import { cutIntoBlocks, cutMarkup } from "./textBlocks.ts";

/**
 * Every byte from the offset to the end is zero, the rest are the letter A.
 */
const decodeWithZeroAt = (offset: number) => decodeTextIfNotBinary(new Uint8Array(9000).fill(65).fill(0, offset));

test("only a zero among the first bytes makes a file binary", () => {
  // Index 8191 is the last byte that is looked at. With 8192 the zeros lie beyond it and decode to
  // one character each, hence the length of 9000.
  expect(decodeWithZeroAt(8191)).toBeNull();
  expect(decodeWithZeroAt(8192)).toHaveLength(9000);
});

const TEXT = [0xe4, 0xbd, 0xa0, 0xe5, 0xa5, 0xbd];

// The damaged UTF-8 sits right on the limit: one replacement character counts -10, ten Chinese
// ones +10, and a balance of 0 still passes. In the capitals, ÇÃ has the bytes of a common Chinese
// pair, but the Latin letters on both sides make it count against Chinese.
test.each([
  ["UTF-8 with a mark", [0xef, 0xbb, 0xbf, ...TEXT], "你好"],
  ["UTF-8 that was cut off", TEXT.slice(0, 5), "你\ufffd"],
  ["UTF-8 with a damaged place", [0xff, ...Array.from({ length: 5 }, () => TEXT).flat()], `\ufffd${"你好".repeat(5)}`],
  ["GB 18030, as a Chinese Windows writes it", [0xc4, 0xe3, 0xba, 0xc3, 0x0d, 0x0a], "你好\r\n"],
  ["GB 18030 with rare characters", [0x9e, 0x67, 0xb5, 0xc4, 0x87, 0xd6, 0xa3, 0xac, 0xc4, 0xe3], "瀏的囍，你"],
  ["Windows-1252 in capitals", [..."DESCRIÇÃO"].map((sign) => sign.charCodeAt(0)), "DESCRIÇÃO"],
  ["Windows-1252", [..."Größe für Übung \x96 "].map((sign) => sign.charCodeAt(0)), "Größe für Übung – "],
])("%s is read", (_, bytes, text) => {
  expect(decodeTextIfNotBinary(new Uint8Array(bytes))).toBe(text);
});

test.each([
  ["", 1],
  ["a\nb", 2],
  ["a\nb\n", 2],
  ["a\n\n", 2],
])("%j has %i lines, in the head and in the gutter", (text, lines) => {
  expect(countTextLines(text)).toBe(lines);
  expect(cutIntoBlocks(text)).toMatchObject([{ lines }]);
});

// Long numbers, 1.0 and repeated keys survive because the source itself is indented. Brackets
// within a string are left alone, and two JSON values in a row don't parse, so they stay as
// written.
test.each([
  ['{"id":1234567890123456789,"id":1.0}', '{\n  "id": 1234567890123456789,\n  "id": 1.0\n}'],
  ['[ { }, [\n],["a, \\"[b]\\\\"]]', '[\n  {},\n  [],\n  [\n    "a, \\"[b]\\\\"\n  ]\n]'],
  ['{"a":1}\n{"a":2}', '{"a":1}\n{"a":2}'],
])("the JSON %j shows as %j", (text, shown) => {
  expect(prettyPrintJson(text)).toBe(shown);
});

// Indented, these brackets would take about 50 million characters, so the test holds only while
// the limit in prettyPrintJson is lower.
test("JSON that would grow beyond measure stays as it is", () => {
  const text = "[".repeat(5000) + "]".repeat(5000);
  expect(prettyPrintJson(text).length).toBe(text.length);
});

test("blocks lose nothing, count on, and cut no character in two", () => {
  // The b puts the emoji at an uneven place: a window of 16,000 units would end in half of one, so
  // that block stops at 15,999.
  const text = `${"a\n".repeat(1200)}b${"🎉".repeat(9000)}\nend`;
  const blocks = cutIntoBlocks(text);
  expect(blocks.map((block) => block.text).join("")).toBe(text);
  expect(blocks.filter((block) => /\p{Surrogate}/u.test(block.text))).toEqual([]);
  expect(blocks).toMatchObject([
    { firstLine: 1, lines: 1000 },
    { firstLine: 1001, lines: 200 },
    { firstLine: 1201, lines: 1, continues: false },
    { firstLine: 1201, lines: 2, continues: true },
  ]);
});

test("a colour that spans two blocks is in both", () => {
  const blocks = ["a/*<\n", "b*/c"].flatMap(cutIntoBlocks);
  expect(cutMarkup('a<span class="token comment">/*&lt;\nb*/</span>c', blocks)).toEqual([
    'a<span class="token comment">/*&lt;\n</span>',
    '<span class="token comment">b*/</span>c',
  ]);
});

import { expect, it } from "vitest";
import { breakEndlessWords } from "./breakEndlessWords.ts";
import { findUrls } from "./urls.ts";

it.each([
  ["(see https://a.test/x).", ["https://a.test/x"]],
  ["https://a.test/A_(b)!", ["https://a.test/A_(b)"]],
  ["[https://a.test/x[1].)]", ["https://a.test/x[1]"]],
  ["看https://a.test/x，和http://b.test。", ["https://a.test/x", "http://b.test"]],
  ["https://... HTTPS://a.test a.test", []],
])("finds the addresses in %s", (text, urls) => expect(findUrls(text).map(({ url }) => url)).toEqual(urls));

it.each([
  ["joined letters", "ب".repeat(3500), 3],
  ["words of them", "باب ".repeat(1000), 0],
  ["a heap of accents", `a${"\u0301".repeat(3500)}`, 35],
  ["a key or an address", `ب ${"a".repeat(3500)}`, 0],
])("breaks up only an endless word: %s", (_, text, breaks) => {
  expect(breakEndlessWords(text).split(/[\u200A\u200B]/)).toHaveLength(breaks + 1);
});

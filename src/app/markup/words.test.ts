/*
 * Covers the helpers that find addresses in text, show where a link really leads and break up
 * overlong words. All are called directly with strings.
 */
import { expect, it } from "vitest";
import { breakEndlessWords } from "./breakEndlessWords.ts";
import { showRealHosts } from "./showRealHosts.ts";
import { findUrls } from "./urls.ts";

it.each([
  ["(see https://a.test/x).", ["https://a.test/x"]],
  ["https://a.test/A_(b)!", ["https://a.test/A_(b)"]],
  ["[https://a.test/x[1].)]", ["https://a.test/x[1]"]],
  ["看https://a.test/x，和http://b.test。", ["https://a.test/x", "http://b.test"]],
  ["https://... HTTPS://a.test a.test", []],
])("finds the addresses in %s", (text, urls) => expect(findUrls(text).map(({ url }) => url)).toEqual(urls));

it.each([
  ["https://evil.test/good.test", "https://good.test/x", "evil.test"],
  ["https://evil.test", "Open <b>HTTPS://good\u200B.test</b> now", "evil.test"],
  ["//evil.test:8080", "good.test", "evil.test"],
  ["https://gооd.test/", "www.good.test/x?y", "xn--gd-fmca.test"],
  ["https://www.good.test/x", "good.test", undefined],
  ["https://good.test/x", "https://WWW.good.test:80", undefined],
  ["https://a.test/b", "The plan for a.test", undefined],
  ["https://a.test/b", "src/app.ts", undefined],
  ["https://a.test/b", "README.md", undefined],
  ["https://a.test/b", "Object.keys", undefined],
  ["https://matrix.to/#/@ann:a.test", "ann.de", undefined],
  ["mailto:ann@a.test", "b.test", undefined],
])("a link to %s called %j has %s behind it", (href, label, host) => {
  const link = `<a href="${href}">${label}</a>`;
  expect(showRealHosts(link)).toBe(host ? `${link} <span class="link-host" dir="ltr">(${host})</span>` : link);
});

// The number counts the breaks put in.
it.each([
  ["joined letters", "ب".repeat(3500), 3],
  ["words of them", "باب ".repeat(1000), 0],
  ["a heap of accents", `a${"\u0301".repeat(3500)}`, 35],
  ["a key or an address", `ب ${"a".repeat(3500)}`, 0],
])("breaks up only an endless word: %s", (_, text, breaks) => {
  // Either a hair space or a zero-width space counts as a break, and n breaks leave n + 1 pieces.
  expect(breakEndlessWords(text).split(/[\u200A\u200B]/)).toHaveLength(breaks + 1);
});

/*
 * Checks markdownToPlainText in two ways. The first table compares exact results: marks that are
 * meant go, while signs in names, sums and paths stay. The second repeats one piece many times and
 * looks only at the time taken.
 */
import { expect, test } from "vitest";
import { markdownToPlainText } from "./markdownToPlainText.ts";

// The last two rows belong together: without any mark a text keeps even its outer blanks, while a
// single hyphen is enough to have it trimmed and its blank lines folded.
test.each([
  ["**bold**, _slanted_, *too*, __strong__, ~~gone~~ and `code`", "bold, slanted, too, strong, gone and code"],
  ["# Title\n\n- one\n* [x] two\n1. three", "Title\none\ntwo\n1. three"],
  [" snake_case_name is 2 * 3 * 4, a__b__c ", "snake_case_name is 2 * 3 * 4, a__b__c"],
  ["[x] see [the plan](http://localhost/a) ![a map](m.png) [open](", "[x] see the plan a map [open]("],
  ["** a **b** **open", "** a b **open"],
  ["**over\nlines**", "**over\nlines**"],
  ["```js\nlet a\n```\nafter", "let a\nafter"],
  ["| a | b |\n|:---| ---: |\n| 1 | 2 |\n___", "| a | b |\n| 1 | 2 |"],
  ["> said\n>> twice", "said\n> twice"],
  ["```rm -rf /srv\nls\n```", "rm -rf /srv\nls"],
  ["[all](and-their-data) [a](b.md)", "[all](and-their-data) a"],
  ["2**10 and 3**4, build/*.js and dist/*.js, __init__.py", "2**10 and 3**4, build/*.js and dist/*.js, __init__.py"],
  ["删除**/dist和**/build，**保留** *.log和*.tmp", "删除**/dist和**/build，保留 *.log和*.tmp"],
  ['"*" and "s3:*", **/etc/hosts**', '"*" and "s3:*", /etc/hosts'],
  [" no marks\n\n\nat all ", " no marks\n\n\nat all "],
  [" one-mark\n\n\nonly ", "one-mark\nonly"],
])("%j reads %j", (markdown, plain) => {
  expect(markdownToPlainText(markdown)).toBe(plain);
});

test.each(["\n", " ", "[", "![", "[a](", "**a ", " __a", "~~a ", " *a", " _a", "`\n", "| --- ", "- "])(
  "a flood of %j doesn't hold the page",
  (piece) => {
    const started = performance.now();
    // The hyphen at the end gives floods of blanks a mark too.
    markdownToPlainText(`${piece.repeat(100_000)}-x`);
    // Rereading the rest at every piece would take about five thousand million steps, far beyond
    // this limit.
    expect(performance.now() - started).toBeLessThan(4000);
  },
);

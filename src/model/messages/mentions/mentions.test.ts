/*
 * Checks which stretches of a text findMentions takes for mentions, and the label each one gets.
 */
import { expect, it } from "vitest";
import { findMentions } from "./mentions.ts";

const MEMBERS = [
  { userId: "@ann:a.test", name: "Ann" },
  { userId: "@lee.a:a.test", name: "Ann Lee" },
  { userId: "@li:a.test", name: "李雷" },
];

it.each([
  ["@ann lee, @Ann hi", ["@ann lee → @Ann Lee", "@Ann → @Ann"]],
  ["@Ann.x @Anna ann@ann.test", []],
  ["ask @lee.a.", ["@lee.a → @Ann Lee"]],
  ["@li:a.test. @cy:b.test:8448", ["@li:a.test → @李雷", "@cy:b.test:8448 → @cy:b.test:8448"]],
  ["好，@李雷，看", ["@李雷 → @李雷"]],
  ["@ann:...", ["@ann → @Ann"]],
])("finds the mentions in %s", (text, found) => {
  const mentions = findMentions(text, MEMBERS);
  expect(mentions.map(({ start, end, label }) => `${text.slice(start, end)} → ${label}`)).toEqual(found);
});

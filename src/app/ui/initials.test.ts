import { expect, test } from "vitest";
import { avatarColorForSeed, avatarFallbackText } from "./initials.ts";

test.each([
  ["@alice.smith:example.org", 40, "AS"],
  ["JohnDoe", 40, "JD"],
  ["bob", 40, "BO"],
  ["@:example.org", 40, "?"],
  ["", 40, "?"],
  ["王芳", 40, "王芳"],
  ["王芳", 24, "王"],
  ["𝒳𝒴𝒵", 40, "𝒳𝒴"],
])("the initials of %j at %i pixels", (name, size, expected) => {
  expect(avatarFallbackText(name, size)).toBe(expected);
});

test.each([
  ["abc", "#06b6d4"],
  [undefined, "#6B7280"],
  // Long enough for the hash to leave 32 bits.
  ["@alice:example.org", "#f59e0b"],
])("the colour of %j", (seed, expected) => {
  expect(avatarColorForSeed(seed)).toBe(expected);
});

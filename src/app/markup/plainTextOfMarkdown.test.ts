/*
 * Compares exact strings, so blank lines, bullets and signs that are no marks all count; `%j`
 * keeps line breaks visible in titles.
 */
import { expect, test } from "vitest";
import { plainTextOfMarkdown } from "./plainTextOfMarkdown.ts";

test.each([
  ["We need:\n\n- **One** thing\n- _another_", "We need:\n• One thing\n• another"],
  ["# Title\nline\nbreak & <b>  \n\n\n> said", "Title\nline\nbreak & <b>\nsaid"],
  ["snake_case and 2 * 3 * 4", "snake_case and 2 * 3 * 4"],
])("%j reads %j", (markdown, plain) => expect(plainTextOfMarkdown(markdown)).toBe(plain));

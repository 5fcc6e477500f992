/*
 * Checks that a list mark goes only if white space or the line's end follows, so "1.5 hours" and
 * "-x" stay whole.
 */
import { expect, test } from "vitest";
import { summarizeRules } from "./summarizeRules.ts";

test.each([
  ["1. Write tests\n- Ask before you delete", "Write tests · Ask before you delete"],
  ["  2) Two\n\n•\n* \n–  Dash", "Two · Dash"],
  ["1.5 hours at most\n-x stays", "1.5 hours at most · -x stays"],
  ["  \n", ""],
])("%j becomes %j", (rules, line) => expect(summarizeRules(rules)).toBe(line));

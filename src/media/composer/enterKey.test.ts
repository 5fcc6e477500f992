/*
 * Checks which presses of Enter send, each row changing a few fields of a plain Enter. The pointer
 * kind is passed in, so the result doesn't depend on the device. The last row shows that touch
 * outweighs even Ctrl.
 */
import { expect, test } from "vitest";
import { isSendKey } from "./enterKey.ts";

const ENTER = {
  key: "Enter",
  keyCode: 13,
  isComposing: false,
  shiftKey: false,
  altKey: false,
  ctrlKey: false,
  metaKey: false,
};

test.each([
  [{}, "send", false, true],
  [{ shiftKey: true }, "send", false, false],
  [{ altKey: true }, "send", false, false],
  [{ isComposing: true }, "send", false, false],
  [{ keyCode: 229 }, "send", false, false],
  [{}, "newline", false, false],
  [{ metaKey: true }, "newline", false, true],
  [{ ctrlKey: true }, "newline", false, true],
  [{ ctrlKey: true }, "send", true, false],
] as const)("Enter with %j in the mode %s, by touch %s, sends: %s", (key, mode, coarse, sends) => {
  expect(isSendKey({ ...ENTER, ...key }, mode, coarse)).toBe(sends);
});

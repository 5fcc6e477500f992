/*
 * Runs decideStep over a table of backup statuses and current steps and compares the step it
 * returns, where undefined means that the screen stays as it is.
 */
import { expect, test } from "vitest";
import { DEFAULT_BACKUP_STATUS } from "../../app/session/backupStatus.ts";
import { decideStep } from "./decideStep.ts";

const none = { hasBackup: false, isTrusted: false, needsSetup: true, checked: true };
/**
 * Only hasBackup differs from `none`, and at "checking" that alone turns the result from "auto"
 * into "restore".
 */
const locked = { ...none, hasBackup: true };
/**
 * Leads to "ready" except from the undisturbed steps, which decideStep looks at before it looks at
 * trust.
 */
const open = { hasBackup: true, isTrusted: true, needsSetup: false, checked: true };

test.each([
  ["nothing is concluded before the server answered", DEFAULT_BACKUP_STATUS, "checking", undefined],
  ["an account without a backup gets one", none, "checking", "auto"],
  ["a backup that this device can't read is restored", locked, "checking", "restore"],
  ["a device that can read it is done", open, "checking", "ready"],
  ["a key that arrives late ends every way to restore", open, "approval", "ready"],
  ["the same answer again doesn't end an approval", locked, "approval", undefined],
  ["nor does it where another device has the identity, and nobody a backup", none, "approval", undefined],
  ["a new code stays on the screen until it is saved", open, "recovery-key", undefined],
  ["a backup being made isn't taken for somebody else's", locked, "auto", undefined],
] as const)("%s", (_, status, step, next) => {
  expect(decideStep(status, step)).toBe(next);
});

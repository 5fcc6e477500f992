/*
 * Checks how a text is sealed with a user's key, and the backup code records in local storage that
 * build on it. Local storage is emptied before each test, but the key database isn't, so a test
 * may meet a key that an earlier one made.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { deleteSealKey, sealText, unsealText } from "../sealKey.ts";
import { readStoredSealKey } from "../sealKeyDatabase.ts";
import {
  forgetBackupCodeRecords,
  hasUnsavedBackupCode,
  isBackupOfferSnoozed,
  keepBackupCodeSealed,
  markBackupCodeSaved,
  markFirstMessageSent,
  readBackupCode,
  snoozeBackupOffer,
} from "./backupCode.ts";
import { backupCodeKeys } from "./backupCodeNames.ts";

const ANN = "@ann:example.org";
const CODE = "EsT4 SwpM L8YA sV9e";

beforeEach(() => {
  localStorage.clear();
  useSessionStore.setState({ userId: ANN });
});

test("a sealed text opens again, until its key is deleted", async () => {
  const sealed = (await sealText(ANN, CODE)) ?? "";
  // Equal texts must not give equal sealed forms.
  expect(await sealText(ANN, CODE)).not.toBe(sealed);
  expect(await unsealText(ANN, sealed)).toBe(CODE);

  expect(await deleteSealKey(ANN)).toBe(true);
  // A text whose key is gone gives null instead of failing, and the next sealing works with a new
  // key.
  expect(await unsealText(ANN, sealed)).toBeNull();
  const anew = (await sealText(ANN, CODE)) ?? "";
  expect(await unsealText(ANN, anew)).toBe(CODE);
});

test("nothing is sealed for somebody who isn't signed in", async () => {
  // Only Ann is in the session store, so sealing for Ben gives null.
  expect(await sealText("@ben:example.org", CODE)).toBeNull();
});

test("a key being made while it is deleted doesn't come back", async () => {
  await deleteSealKey(ANN);
  // Not awaited, so that the deletion overlaps with the making of the key. The deletion before it
  // leaves no key that could simply be reused.
  const sealing = sealText(ANN, CODE);
  await deleteSealKey(ANN);
  const sealed = await sealing;
  expect(sealed).toBeNull();
  expect(await readStoredSealKey(ANN)).toBeNull();
});

test("the page can use the key, and never read it", async () => {
  await sealText(ANN, CODE);
  expect(await readStoredSealKey(ANN)).toMatchObject({ extractable: false });
});

test("the kept code is never in clear, and asks to be saved until it is", async () => {
  expect(await keepBackupCodeSealed(ANN, CODE)).toBe(true);
  expect(JSON.stringify({ ...localStorage })).not.toContain("EsT4");
  expect(hasUnsavedBackupCode(ANN)).toBe(true);
  markBackupCodeSaved(ANN);
  expect(hasUnsavedBackupCode(ANN)).toBe(false);
  expect(await readBackupCode(ANN)).toEqual({ code: CODE, saved: true });
  forgetBackupCodeRecords(ANN);
  expect(await readBackupCode(ANN)).toBeNull();
});

test("a damaged record counts as none", async () => {
  // Broken JSON, a list without the field, and a sealed value that is a number: each reads as no
  // record, so marking it saved must leave the stored text untouched.
  for (const text of ["{", "[]", '{"sealed":7,"saved":false}']) {
    localStorage.setItem(backupCodeKeys(ANN).code, text);
    expect(hasUnsavedBackupCode(ANN)).toBe(false);
    markBackupCodeSaved(ANN);
    expect(localStorage.getItem(backupCodeKeys(ANN).code)).toBe(text);
  }
});

test("the marks of the offer", () => {
  expect(isBackupOfferSnoozed(ANN)).toBe(false);
  snoozeBackupOffer(ANN, 3);
  expect(isBackupOfferSnoozed(ANN)).toBe(true);
  // An earlier mark must win: with 1000 already stored, marking again writes nothing.
  localStorage.setItem(backupCodeKeys(ANN).firstMessage, "1000");
  markFirstMessageSent(ANN);
  expect(localStorage.getItem(backupCodeKeys(ANN).firstMessage)).toBe("1000");
});

/*
 * Checks which records of a user stay on the device during and after a session. Records are put
 * straight into local storage, one user's data is forgotten, and what is left is compared key by
 * key. The fake IndexedDB stands in for the browser's, which the test environment may lack.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { useSessionStore } from "../session/sessionStore.ts";
import { forgetKeptUserData, KEPT_DATA_KINDS, keptDataKey, readKeptData, writeKeptData } from "./keptUserData.ts";

const ME = "@me:server";
const OTHER = "@other:server";
const BACKUP_CODE = `wyndlark.backup_code.${ME}`;

beforeEach(() => {
  localStorage.clear();
  useSessionStore.setState({ userId: ME });
});

test("only the signed-in user's data is kept", () => {
  writeKeptData("agents", OTHER, ["late"]);
  writeKeptData("agents", ME, ["mine"]);
  localStorage.setItem(keptDataKey("devices", ME), "{broken");
  expect(readKeptData("agents", OTHER)).toBeUndefined();
  expect(readKeptData("agents", ME)).toEqual(["mine"]);
  expect(readKeptData("devices", ME)).toBeUndefined();
});

test.each([
  ["a sign-out", false, []],
  ["the end of a session by the server", true, [BACKUP_CODE]],
])("after %s the user's data is gone, others' stays", async (_, keepBackupCode, left) => {
  const others = KEPT_DATA_KINDS.map((kind) => keptDataKey(kind, OTHER));
  // The last two keys lie outside the list of kinds, so forgetting has to remove them in steps of
  // their own.
  const mine = [...KEPT_DATA_KINDS.map((kind) => keptDataKey(kind, ME)), `wyndlark.pending_read.${ME}`, BACKUP_CODE];
  for (const key of [...others, ...mine]) localStorage.setItem(key, "[]");
  expect(await forgetKeptUserData(ME, { keepBackupCode })).toBe(true);
  const found = Object.keys(localStorage).filter((key) => key.startsWith("wyndlark."));
  // Sorted on both sides, because the order of the keys in storage doesn't matter here.
  expect(found.toSorted()).toEqual([...others, ...left].toSorted());
});

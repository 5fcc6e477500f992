/*
 * Runs the real `SESSION_STEPS` against a fake IndexedDB and localStorage, to check what is left
 * on the device after a session. Some tests go through `startPage`, which finishes a clearing from
 * the mark in storage; others call `clearDeviceData` directly. The tests share storage, the
 * session store and the registered steps, so `beforeEach` sets up storage and steps anew.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { clearDeviceData, resumeDeviceCleanup } from "../app/session/ending/clearDevice.ts";
import { setCurrentSessionUserId, whenLogInMayStart } from "../app/session/ending/deviceGate.ts";
import { saveDeleteConfirmation } from "../app/session/passwordCheck/deleteConfirmation.ts";
import { type ClearingStep, followUserChanges, setSessionSteps } from "../app/session/sessionSteps.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { KEPT_DATA_KINDS, keptDataKey } from "../app/storage/keptUserData.ts";
import { openDatabase } from "../app/storage/openDatabase.ts";
import { pause } from "../app/waiting/pause.ts";
import { openHistoryDb } from "../model/messages/history/historyDatabase.ts";
import { SESSION_STEPS } from "./sessionSteps.ts";

const ALICE = "@alice:hs";
/**
 * Its value is JSON with the user whose data has to go and, optionally, `keepBackupCode`.
 */
const MARK = "wyndlark_pending_device_cleanup";
const CRYPTO = "matrix-js-sdk::matrix-sdk-crypto";
const ALICES_DATA = [`wyndlark.kept.chats.${ALICE}`, `wyndlark.threads.${ALICE}`, `wyndlark_drafts:${ALICE}:!room`];

beforeEach(async () => {
  // Needed before every test, because one of them registers a list with a broken step in it.
  setSessionSteps(async () => SESSION_STEPS);
  localStorage.clear();
  setCurrentSessionUserId(undefined);
  for (const key of ALICES_DATA) localStorage.setItem(key, "{}");
  // Closed at once: an open connection would hold up the deletion of the database.
  (await openDatabase(CRYPTO, 1, () => {})).close();
});

/**
 * Plays a page load that finds the mark: the clearing is resumed, and storage is read only after
 * the gate for signing in has opened.
 */
async function startPage(mark: object): Promise<{ kept: string[]; databases: (string | undefined)[] }> {
  localStorage.setItem(MARK, JSON.stringify(mark));
  resumeDeviceCleanup();
  await whenLogInMayStart();
  const databases = (await indexedDB.databases()).map(({ name }) => name).filter((name) => name === CRYPTO);
  return { kept: Object.keys(localStorage), databases };
}

test("a clearing that was cut short is finished before anybody can sign in", async () => {
  expect(await startPage({ user: ALICE })).toEqual({ kept: [], databases: [] });
});

test("a user who signs in after that has a kept history again", async () => {
  await startPage({ user: ALICE });
  followUserChanges();
  useSessionStore.setState({ userId: ALICE });
  await pause(0);
  // There is no `expect` here: the test fails if opening rejects, as the clearing before it had
  // forgotten this user's history.
  (await openHistoryDb(ALICE)).close();
  useSessionStore.setState({ userId: null });
});

test("a user who is back keeps everything", async () => {
  // With her as the current user, only the mark goes.
  setCurrentSessionUserId(ALICE);
  expect(await startPage({ user: ALICE })).toEqual({ kept: ALICES_DATA, databases: [CRYPTO] });
});

test("the backup code of a session that the server ended waits until somebody else signs in", async () => {
  const code = `wyndlark.backup_code.${ALICE}`;
  localStorage.setItem(code, '{"sealed":"…"}');
  expect(await startPage({ user: ALICE, keepBackupCode: true })).toEqual({ kept: [code], databases: [] });

  followUserChanges();
  useSessionStore.setState({ userId: ALICE });
  await pause(0);
  // Her own sign-in leaves the code alone; the change to Bob below removes it.
  expect(localStorage.getItem(code)).not.toBeNull();
  useSessionStore.setState({ userId: "@bob:hs" });
  await vi.waitFor(() => expect(localStorage.getItem(code)).toBeNull());
});

test("a step that throws keeps the mark, and the steps after it run", async () => {
  // Placed first in the list, so the missing database proves that later steps still ran.
  const broken: ClearingStep = { what: "keys", of: "device", clear: () => Promise.reject(new Error("No bridge")) };
  setSessionSteps(async () => ({ ...SESSION_STEPS, clearing: [broken, ...SESSION_STEPS.clearing] }));
  expect(await startPage({ user: ALICE })).toEqual({ kept: [MARK], databases: [] });
  expect(await clearDeviceData({ user: ALICE, keepBackupCode: false })).toBe(false);
});

test.each([
  ["a sign-out", false, []],
  ["the end of a session by the server", true, [`wyndlark.backup_code.${ALICE}`]],
])("after %s the user's data is gone, others' stays", async (_, keepBackupCode, left) => {
  const others = KEPT_DATA_KINDS.map((kind) => keptDataKey(kind, "@other:hs"));
  const hers = KEPT_DATA_KINDS.map((kind) => keptDataKey(kind, ALICE));
  for (const key of [...others, ...hers, `wyndlark.pending_read.${ALICE}`, `wyndlark.backup_code.${ALICE}`]) {
    localStorage.setItem(key, "[]");
  }
  for (const what of ["history", "threads"]) (await openDatabase(`wyndlark-${what}:${ALICE}`, 1, () => {})).close();
  // It would finish by itself at her next sign-in.
  saveDeleteConfirmation(ALICE, { session: "confirmed", provider: "google" });
  expect(await clearDeviceData({ user: ALICE, keepBackupCode })).toBe(true);
  // The mark outlives even a successful clearing here, while a resumed one in the tests above
  // removes it. Both sides are sorted because the order of the keys doesn't matter.
  expect(Object.keys(localStorage).toSorted()).toEqual([...others, ...left, MARK].toSorted());
  expect((await indexedDB.databases()).filter(({ name }) => name?.endsWith(ALICE))).toEqual([]);
});

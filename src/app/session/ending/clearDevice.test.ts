/*
 * Plays the start of a page that finds the mark of an unfinished clearing, with local storage and
 * a fake IndexedDB as the device. Each test sets who is signed in, runs `startPage` and compares
 * what is left.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { openDatabase } from "../../storage/openDatabase.ts";
import { resumeDeviceCleanup } from "./clearDevice.ts";
import { setCurrentSessionUserId, whenLogInMayStart } from "./deviceGate.ts";
import { useSessionStore } from "../sessionStore.ts";

const ALICE = "@alice:hs";
const MARK = "wyndlark_pending_device_cleanup";
const CRYPTO = "matrix-js-sdk::matrix-sdk-crypto";
const ALICES_DATA = [`wyndlark.kept.chats.${ALICE}`, `wyndlark.threads.${ALICE}`, `wyndlark_drafts:${ALICE}:!room`];

// Storage is emptied first, so no access token lies there and `setCurrentSessionUserId` alone
// decides who counts as signed in. The database is closed at once: an open connection would block
// its deletion.
beforeEach(async () => {
  localStorage.clear();
  setCurrentSessionUserId(undefined);
  for (const key of ALICES_DATA) localStorage.setItem(key, "{}");
  (await openDatabase(CRYPTO, 1, () => {})).close();
});

/**
 * The gate has to be set before it is waited for. `kept` lists every key, so a mark that stayed
 * behind would fail the tests too.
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

// Every step is skipped for Alice, which still counts as finished: the mark goes, her data stays.
test("a user who is back keeps everything", async () => {
  setCurrentSessionUserId(ALICE);
  expect(await startPage({ user: ALICE })).toEqual({ kept: ALICES_DATA, databases: [CRYPTO] });
});

test("the backup code of a session that the server ended waits until somebody else signs in", async () => {
  const code = `wyndlark.backup_code.${ALICE}`;
  localStorage.setItem(code, '{"sealed":"…"}');
  expect(await startPage({ user: ALICE, keepBackupCode: true })).toEqual({ kept: [code], databases: [] });

  // Only the store changes from here on; no clearing is started again.
  useSessionStore.setState({ userId: ALICE });
  expect(localStorage.getItem(code)).not.toBeNull();
  useSessionStore.setState({ userId: "@bob:hs" });
  expect(localStorage.getItem(code)).toBeNull();
});

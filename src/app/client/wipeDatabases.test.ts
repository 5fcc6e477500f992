/*
 * Runs the deletion against a fake IndexedDB with a room database, an encryption database and one
 * of the app's own, then looks at what is left and whether the durable device ID survives.
 */
import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import { readDurableDeviceId, saveDurableDeviceId } from "../session/signIn/durableDevice.ts";
import { openDatabase } from "../storage/openDatabase.ts";
import { deleteMatrixDatabases } from "./wipeDatabases.ts";

const ROOMS = "matrix-js-sdk:wyndlark-rooms";
const CRYPTO = "matrix-js-sdk::matrix-sdk-crypto";
const OWN = "wyndlark-media";

let factory: IDBFactory;

beforeEach(async () => {
  factory = new IDBFactory();
  vi.stubGlobal("indexedDB", factory);
  // Closed at once, because an open connection would block the deletion.
  for (const name of [ROOMS, CRYPTO, OWN]) (await openDatabase(name, 1, () => {})).close();
  saveDurableDeviceId("DEVICE");
});

const left = async () => (await factory.databases()).map(({ name }) => name);

test.each([
  ["the encryption alone", {}, [ROOMS, OWN], undefined],
  ["the rooms alone", { onlySavedChats: true }, [CRYPTO, OWN], "DEVICE"],
  ["both", { savedChats: true }, [OWN], undefined],
])("deletes %s, and forgets the device with its keys", async (_name, options, names, deviceId) => {
  await deleteMatrixDatabases(options);
  expect(await left()).toEqual(names);
  expect(readDurableDeviceId()).toBe(deviceId);
});

test("a browser that can't list its databases deletes the known ones", async () => {
  // Without a databases method the listing throws, and the fixed list of names is used. Deleting a
  // name that doesn't exist succeeds, so the absent ones do no harm.
  vi.stubGlobal("indexedDB", { deleteDatabase: (name: string) => factory.deleteDatabase(name) });
  await deleteMatrixDatabases({ savedChats: true });
  expect(await left()).toEqual([OWN]);
});

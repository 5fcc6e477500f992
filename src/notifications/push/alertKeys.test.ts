/*
 * Runs handOverAlertKeys with a real client and real rooms, but with a fake bridge and an export
 * that ends when the test says so. That gap lets a test sign out or leave a room between the start
 * of a hand-over and its end. The record of handed keys lives in a module, so it is emptied before
 * each test.
 */
import { createClient, Room } from "matrix-js-sdk";
import { beforeEach, expect, test, vi } from "vitest";
import { handOverAlertKeys } from "./alertKeys.ts";
import { forgetAlertKeys } from "./alertKeysState.ts";
import { nativePushState } from "./nativePushState.ts";

const put = vi.fn(() => true);
const KEYS = [
  { session_id: "a", room_id: "!one", session_key: "key of one" },
  { session_id: "b", room_id: "!two", session_key: "key of two" },
];

/** An account in two rooms, whose keys take a while to export. */
function account() {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  const rooms = ["!one", "!two"].map((roomId) => new Room(roomId, client, "@me:hs"));
  for (const room of rooms) {
    room.updateMyMembership("join");
    client.store.storeRoom(room);
  }
  const exported = Promise.withResolvers<typeof KEYS>();
  client.getCrypto = () => ({ exportRoomKeys: () => exported.promise }) as never;
  return { client, rooms, finishExport: () => exported.resolve(KEYS) };
}

beforeEach(() => {
  window.WyndlarkAlertKeys = { put, forget: vi.fn() };
  nativePushState.available = true;
  forgetAlertKeys();
  put.mockClear();
});

test("keys that the phone has refused are offered again, those that it has are not", async () => {
  const { client, finishExport } = account();
  finishExport();
  // The refusal makes the first call throw before it records anything, so the second offers the
  // same batch. The third finds both keys recorded and doesn't call put, which leaves two batches
  // in all.
  put.mockReturnValueOnce(false);
  await expect(handOverAlertKeys(client)).rejects.toThrow("native code couldn't keep them");
  await handOverAlertKeys(client);
  await handOverAlertKeys(client);
  const batch = { a: { room_id: "!one", key: "key of one" }, b: { room_id: "!two", key: "key of two" } };
  expect(put.mock.calls.map(([text]: unknown[]) => JSON.parse(String(text)))).toEqual([batch, batch]);
});

test("no key follows after a sign-out, nor that of a room left meanwhile", async () => {
  const signedOut = account();
  const handOver = handOverAlertKeys(signedOut.client);
  // The hand-over has already read the count of forgettings and waits for the export. This raises
  // the count, so it gives up afterwards.
  forgetAlertKeys();
  signedOut.finishExport();
  await handOver;
  expect(put).not.toHaveBeenCalled();

  const leaving = account();
  const next = handOverAlertKeys(leaving.client);
  // Membership is checked after the export, so the key of "!one" is left out although it was
  // exported.
  leaving.rooms[0]?.updateMyMembership("leave");
  leaving.finishExport();
  await next;
  expect(put.mock.calls).toEqual([[JSON.stringify({ b: { room_id: "!two", key: "key of two" } })]]);
});

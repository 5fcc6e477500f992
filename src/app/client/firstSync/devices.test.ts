/*
 * Pins down which of an account's devices may be dropped, and how their deletion gets past the
 * server's password question. The choosing is checked with plain lists and a fixed time, the
 * deleting with a mocked client and the real password store.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { usePasswordCheckStore } from "../../session/passwordCheck/passwordCheckStore.ts";
import { deleteDevicesWithAuth, excessDeviceIds, staleDeviceIds } from "./devices.ts";

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;
const NOW = 100 * DAY;

/** The own device and others, each named after its age. */
const devices = (ownAge: number, ...ages: (number | undefined)[]) => [
  { device_id: "own", last_seen_ts: NOW - ownAge },
  ...ages.map((age) => ({ device_id: String(age), last_seen_ts: age === undefined ? undefined : NOW - age })),
];
const usedNow = (count: number) => Array.from({ length: count }, () => 0);

test("only other devices unseen for more than 60 days are stale", () => {
  // The limit itself still counts as fresh: 60 days stays, 61 goes. The own device stays at 90
  // days, and so does one without a time.
  expect(staleDeviceIds(devices(90 * DAY, 60 * DAY, 61 * DAY, undefined), "own", NOW)).toEqual([String(61 * DAY)]);
});

// The own device counts towards the ten but is never picked: in the fourth row twelve are two too
// many, yet only the 3-day-old one goes. The result runs from the most recently seen to the
// oldest.
test.each([
  ["ten devices may stay", devices(0, ...usedNow(7), 3 * DAY, 4 * DAY), []],
  ["of twelve, the two oldest go", devices(0, ...usedNow(9), 4 * DAY, 3 * DAY), [3 * DAY, 4 * DAY]],
  ["unless they were in use today", devices(0, ...usedNow(9), 2 * HOUR, 3 * HOUR), []],
  ["or one is the own", devices(9 * DAY, ...usedNow(10), 3 * DAY), [3 * DAY]],
  ["a device that was never seen counts as new", devices(0, ...usedNow(9), 3 * DAY, undefined), [3 * DAY]],
])("%s", (_name, list, excess) => {
  expect(excessDeviceIds(list, "own", NOW)).toEqual(excess.map(String));
});

test("answers the server's question with the remembered password, and forgets it", async () => {
  const demand = Object.assign(new Error("401"), { httpStatus: 401, data: { session: "s1", flows: [] } });
  const deleteMultipleDevices = vi.fn().mockRejectedValueOnce(demand).mockResolvedValue({});
  const client = { deleteMultipleDevices, getSafeUserId: () => "@me:server" } as unknown as MatrixClient;
  usePasswordCheckStore.getState().setPreProvidedPassword("secret");
  await deleteDevicesWithAuth(client, ["OLD"]);
  expect(deleteMultipleDevices).toHaveBeenLastCalledWith(
    ["OLD"],
    expect.objectContaining({ type: "m.login.password", password: "secret", session: "s1" }),
  );
  expect(usePasswordCheckStore.getState().preProvidedPassword).toBeNull();

  // The password is used up by now, so the same demand reaches the caller as it came.
  deleteMultipleDevices.mockRejectedValueOnce(demand);
  await expect(deleteDevicesWithAuth(client, ["OLD"])).rejects.toBe(demand);
});

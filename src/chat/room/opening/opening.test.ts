/*
 * Tests two steps of opening a chat: waiting for a room that the client doesn't know yet, and
 * working out power levels that let members write their own state. The wait runs on a real client
 * whose requests all get one prepared answer, under fake timers, so a minute of retries passes at
 * once. The levels are tested as a plain function, without a client.
 */
import { ClientEvent, createClient, Room, SyncState } from "matrix-js-sdk";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { repairedPowerLevels } from "./repairPowerLevels.ts";
import { watchRoomArrival } from "./watchRoomArrival.ts";

const ME = "@me:server";
const ROOM = "!room:server";

function watch(status: number, body: object) {
  const headers = { "content-type": "application/json" };
  const fetchFn = vi.fn(async () => new Response(JSON.stringify(body), { status, headers }));
  const client = createClient({ baseUrl: "https://server", userId: ME, fetchFn });
  const heard: string[] = [];
  watchRoomArrival(client, ROOM, {
    onArrival: () => heard.push("arrived"),
    onNotFound: () => heard.push("not found"),
  });
  return { client, heard, fetchFn, sync: () => client.emit(ClientEvent.Sync, SyncState.Syncing, null) };
}

describe("a room that the client doesn't know", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  // The last column counts requests: only the 500 is no answer, so it is asked again, seven times
  // in all within the 61 seconds. No sync is sent here, so "not found" can come from the server's
  // answer alone.
  test.each([
    [404, { errcode: "M_NOT_FOUND" }, ["not found"], 1],
    [200, { membership: "leave" }, ["not found"], 1],
    [200, { membership: "join" }, [], 1],
    [404, { errcode: "M_UNRECOGNIZED" }, [], 1],
    [500, {}, [], 7],
  ])("with the answer %i %j", async (status, body, expected, requests) => {
    const { heard, fetchFn } = watch(status, body);
    await vi.advanceTimersByTimeAsync(61_000);
    expect(heard).toEqual(expected);
    expect(fetchFn).toHaveBeenCalledTimes(requests);
  });

  test("is given up after two syncs and ten seconds, and still opens when it comes", async () => {
    const { client, heard, sync } = watch(200, { membership: "join" });
    sync();
    sync();
    await vi.advanceTimersByTimeAsync(9999);
    expect(heard).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    client.emit(ClientEvent.Room, new Room(ROOM, client, ME));
    // The arrival has ended the watch, so this third sync must not add another "not found".
    sync();
    expect(heard).toEqual(["not found", "arrived"]);
  });
});

const OPEN = { "m.room.pinned_events": 0, "com.wyndlark.topic_index": 0, "com.wyndlark.agent_status": 0 };

test.each([
  ["an admin opens them", { users: { [ME]: 100 }, events: { other: 75 } }, "10", { other: 75, ...OPEN }],
  ["a member can't", { users: {} }, "10", undefined],
  ["a creator can without a level, in new rooms", { users: {} }, "12", OPEN],
  ["open ones stay", { users: { [ME]: 100 }, events: OPEN }, "10", undefined],
])("the levels for pins, topics and status: %s", (_name, levels, roomVersion, events) => {
  // Where a repair is expected, everything but the events must come back as it was, including the
  // 75 for another type.
  expect(repairedPowerLevels(levels, { sender: ME, roomVersion }, ME)).toEqual(events && { ...levels, events });
});

/*
 * Checks how typed names become log-in identifiers, and when a log-in offers the kept device ID or
 * has to wait. The requests end in a stubbed `fetch` that records their bodies, while the
 * databases are simulated in memory.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { openDatabase } from "../../storage/openDatabase.ts";
import { setDeviceCleanupGate } from "../ending/deviceGate.ts";
import { forgetDurableDeviceId, saveDurableDeviceId } from "./durableDevice.ts";
import { loginIdentifier, loginWithToken } from "./login.ts";

// A leading @, a server part and outer spaces fall away. A space inside keeps the last row from
// counting as an e-mail address.
test.each([
  ["alice", { type: "m.id.user", user: "alice" }],
  ["alice ", { type: "m.id.user", user: "alice" }],
  [" @alice", { type: "m.id.user", user: "alice" }],
  ["@alice:example.org", { type: "m.id.user", user: "alice" }],
  [" alice@example.org", { type: "m.id.thirdparty", medium: "email", address: "alice@example.org" }],
  ["al ice@example.org", { type: "m.id.user", user: "al ice@example.org" }],
])("signs in as %j", (typed, identifier) => {
  expect(loginIdentifier(typed)).toEqual(identifier);
});

const logIns: Record<string, unknown>[] = [];

beforeEach(() => {
  logIns.length = 0;
  vi.stubGlobal("fetch", async (_url: URL, { body }: { body: string }) => {
    logIns.push(JSON.parse(body));
    return Response.json({ user_id: "@alice:example.org", access_token: "token", device_id: "NEW" });
  });
});

const logIn = () => loginWithToken("https://example.org", "once");

test("offers the kept device only while its keys are in this browser", async () => {
  saveDurableDeviceId("KEPT");
  await logIn();
  // `hasCryptoStore` looks only at the end of a database's name, so an empty one is enough to make
  // the kept ID usable.
  await openDatabase("matrix-js-sdk::matrix-sdk-crypto", 1, () => {});
  await logIn();
  forgetDurableDeviceId();
  await logIn();
  expect(logIns.map(({ device_id }) => device_id)).toEqual([undefined, "KEPT", undefined]);
});

test("waits for the clearing of the device, 20 seconds at most", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // This gate never opens, so only the time limit can let the log-in through.
  setDeviceCleanupGate(new Promise(() => {}));
  const loggedIn = logIn();
  await vi.advanceTimersByTimeAsync(19_900);
  expect(logIns).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(200);
  vi.useRealTimers();
  await loggedIn;
  expect(logIns).toHaveLength(1);
});

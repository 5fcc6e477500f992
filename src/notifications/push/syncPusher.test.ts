/*
 * Plays a homeserver with slow answers to check that overlapping calls of syncPusher end in the
 * state wished for last.
 */
import { createClient, type IPusher } from "matrix-js-sdk";
import { beforeEach, expect, test } from "vitest";
import { pause } from "../../app/waiting/pause.ts";
import { nativePushState } from "./nativePushState.ts";
import { syncPusher } from "./syncPusher.ts";

/** A server that takes its time over each request, and the longest over a registration. */
function phoneOf() {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs", deviceId: "PHONE" });
  let pushers: IPusher[] = [];
  client.getPushers = async () => {
    await pause(5);
    return { pushers };
  };
  client.removePusher = async (pushkey: string) => {
    await pause(5);
    pushers = pushers.filter((one) => one.pushkey !== pushkey);
    return {};
  };
  // Adds without replacing, so a pusher that syncPusher failed to remove would show up in the
  // tokens.
  client.setPusher = async (pusher) => {
    await pause(30);
    pushers = [...pushers, pusher as unknown as IPusher];
    return {};
  };
  client.getPushRules = async () => ({ global: {} }) as never;
  client.addPushRule = async () => ({});
  return { client, tokens: () => pushers.map(({ pushkey }) => pushkey) };
}

beforeEach(() => void (nativePushState.available = true));

test("alerts switched off during a registration stay off", async () => {
  const { client, tokens } = phoneOf();
  const registration = syncPusher(client, true, "token");
  // Listing takes 5 ms and registering 30, so the switch-off comes while the registration is under
  // way. It waits its turn, then finds the new pusher and removes it.
  await pause(15);
  await Promise.all([registration, syncPusher(client, false)]);
  expect(tokens()).toEqual([]);
});

test("the newest token wins", async () => {
  const { client, tokens } = phoneOf();
  // A wish overtaken before its turn is dropped. One that had already begun leaves a pusher whose
  // token differs from "new", so the last wish removes it.
  await Promise.all(["old", "older still", "new"].map((token) => syncPusher(client, true, token)));
  expect(tokens()).toEqual(["new"]);
});

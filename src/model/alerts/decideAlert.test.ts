import { createClient, type IPushRules, MatrixEvent } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { decideAlert } from "./decideAlert.ts";

const ME = "@me:hs";
const client = createClient({ baseUrl: "http://localhost", userId: ME });
client.store.storeAccountDataEvents([
  new MatrixEvent({ type: "im.wyndlark.all_chats", content: { rooms: ["!all", "!muted", "!elsewhere"] } }),
  new MatrixEvent({ type: "im.wyndlark.thread_follows", content: { $on: "on", $off: "off" } }),
]);

const muting = { rule_id: "!muted", actions: ["dont_notify"], default: false, enabled: true };
const byAnotherApp = (pattern: string, enabled: boolean) => ({
  rule_id: pattern,
  conditions: [{ kind: "event_match", key: "room_id", pattern }],
  actions: [],
  default: false,
  enabled,
});
const override = [byAnotherApp("!elsewhere", true), byAnotherApp("!all", false)];
client.setPushRules({ global: { room: [muting], override } } as unknown as IPushRules);

const inThread = (rootId: string) => ({ "m.relates_to": { rel_type: "m.thread", event_id: rootId } });

test.each<[content: object, expected: boolean | null, roomId?: string, members?: number]>([
  [{}, null],
  [{ wyndlark_alert: `@bo:hs ${ME}`, ...inThread("$off") }, true],
  [{ wyndlark_alert: `${ME}2` }, null],
  [{ wyndlark_alert: [ME], wyndlark_quiet: 1 }, null],
  [{ wyndlark_quiet: "1" }, false],
  [{ wyndlark_quiet: "1" }, true, "!all"],
  [{}, null, "!muted"],
  [inThread("$on"), false, "!elsewhere"],
  [{ wyndlark_alert: ME }, true, "!elsewhere"],
  [{ wyndlark_quiet: "routine", ...inThread("$on") }, true],
  [{ wyndlark_thread_for: ME, ...inThread("$off") }, false],
  [{ wyndlark_thread_for: ME, ...inThread("$other") }, true],
  [{ wyndlark_thread_for: "-", ...inThread("$mine") }, false],
  [inThread("$mine"), true],
  [inThread("$other"), false],
  [inThread("$other"), null, "!room", 2],
])("%j: %s", (content, expected, roomId = "!room", members = 3) => {
  const event = new MatrixEvent({ type: "m.room.message", room_id: roomId, content });
  expect(decideAlert(client, event, ME, members, (rootId) => rootId === "$mine")).toBe(expected);
});

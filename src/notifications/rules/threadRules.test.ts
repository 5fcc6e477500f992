/*
 * Runs the thread and alert rules against a small imitation of a server that keeps override rules
 * as an ordered list. accountWith replaces the client's requests, so each PUT or DELETE changes
 * that list and is noted in writes. The tables compare the order of the user's rules before and
 * after, and check that nothing is written when all is in place. The last test drives the whole
 * loop of keepInLine through a failed connection.
 */
import type { IPushRule, MatrixClient } from "matrix-js-sdk";
import { ClientEvent, createClient, MatrixEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { pause } from "../../app/waiting/pause.ts";
import { keepAlertRule, keepQuietRule, startAlertRule } from "./alertRules.ts";
import { syncThreadRules } from "./syncThreadRules.ts";

const TAIL = ["im.wyndlark.thread.for", "im.wyndlark.routine", "im.wyndlark.thread.quiet.v2"];
const ALERT = "im.wyndlark.alert.through";
const QUIET = "im.wyndlark.quiet";

const rule = (rule_id: string, body: object = {}) =>
  ({ rule_id, default: rule_id.startsWith("."), enabled: true, actions: [], conditions: [], ...body }) as IPushRule;

/** An account whose server keeps its override rules in order, as the Matrix specification has it. */
function accountWith(ids: string[], follows: object = {}): { client: MatrixClient; ids(): string[]; writes: string[] } {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  client.store.storeAccountDataEvents([new MatrixEvent({ type: "im.wyndlark.thread_follows", content: follows })]);
  // The server's default rules stand around the user's own, so the code must skip them. The alert
  // gets the pattern of this user, because keepAlertRule would otherwise rewrite it in every case;
  // the key isn't compared.
  let rules = [".m.rule.master", ...ids, ".m.rule.suppress_notices"].map((id) =>
    rule(id, id === ALERT ? { conditions: [{ kind: "event_match", key: "", pattern: "*@me:hs*" }] } : {}),
  );
  const writes: string[] = [];
  client.getPushRules = async () => ({ global: { override: rules } }) as never;
  // Stands in for both kinds of write. The rule's ID is the last part of the path, encoded, and a
  // place comes as the query's before or after.
  client.http.authedRequest = (async (method: string, path: string, place?: Record<string, string>, body?: object) => {
    const id = decodeURIComponent(path.split("/").at(-1) ?? "");
    writes.push(`${method} ${id}`);
    // A PUT of a known ID thus moves the rule, and a DELETE ends after this step.
    rules = rules.filter((one) => one.rule_id !== id);
    if (method !== "PUT") return;
    const other = rules.findIndex((one) => one.rule_id === (place?.before ?? place?.after));
    // Naming an absent rule fails, so a wrong order of writes shows up as an error.
    if (place && other < 0) throw new Error("No such rule");
    // After rule 2 means index 3, before it means index 2. Without a place the index is 1: behind
    // the master rule and ahead of all the user's rules.
    rules = rules.toSpliced(place ? other + (place.after ? 1 : 0) : 1, 0, rule(id, body));
  }) as never;
  return { client, writes, ids: () => rules.filter((one) => !one.default).map((one) => one.rule_id) };
}

// Each row has a name, the user's rules before, the thread choices, and the rules expected after.
test.each<[string, string[], object, string[]]>([
  ["in place", ["mine", ...TAIL], {}, ["mine", ...TAIL]],
  ["a new account", [], { $a: "on", $b: "off" }, ["im.wyndlark.thread.on.$a", "im.wyndlark.thread.off.$b", ...TAIL]],
  ["the tail in another order", [TAIL[0] ?? "", TAIL[2] ?? "", "mine", TAIL[1] ?? ""], {}, ["mine", ...TAIL]],
  ["strays", ["im.wyndlark.thread.quiet", "im.wyndlark.thread.off.$a", ...TAIL], {}, TAIL],
  [
    "a rule behind the tail",
    [...TAIL, "im.wyndlark.thread.on.$a"],
    { $a: "on" },
    ["im.wyndlark.thread.on.$a", ...TAIL],
  ],
  ["an ID that servers refuse", TAIL, { "$a/b": "on" }, TAIL],
])("thread rules: %s", async (_name, before, follows, after) => {
  const account = accountWith(before, follows);
  await syncThreadRules(account.client);
  expect(account.ids()).toEqual(after);
  // A second run must add no writes; otherwise the rules would be rewritten at each change of the
  // account's records.
  const count = account.writes.length;
  await syncThreadRules(account.client);
  expect(account.writes).toHaveLength(count);
  // Rows that start in their final order must not cause a write even in the first run. That covers
  // the refused ID as well, which is left out of the wanted rules.
  if (before.join() === after.join()) expect(count).toBe(0);
});

test.each<[string, string[], string[]]>([
  ["in place", ["mine", ALERT, QUIET], ["mine", ALERT, QUIET]],
  ["a new account", ["mine"], [ALERT, QUIET, "mine"]],
  ["behind a muted room", ["!room", ALERT, QUIET], [ALERT, QUIET, "!room"]],
  ["apart", [ALERT, "mine", QUIET], [ALERT, QUIET, "mine"]],
])("alert rules: %s", async (_name, before, after) => {
  const { client, ids, writes } = accountWith(before);
  // The same chain as in startAlertRule: whether the alert was written decides if the quiet rule's
  // step loads fresh.
  await keepQuietRule(client, await keepAlertRule(client));
  expect(ids()).toEqual(after);
  if (before.join() === after.join()) expect(writes).toEqual([]);
});

test("what a break of the line has cut short is done when it is back", async () => {
  const { client, ids } = accountWith(["!room", ALERT, QUIET]);
  client.isInitialSyncComplete = () => true;
  const { authedRequest } = client.http;
  // The muted room stands first, so the run has to delete the alert, and this first write fails.
  client.http.authedRequest = () => Promise.reject(new Error("No connection"));
  const stop = startAlertRule(client);
  // Gives the first run time to fail before the connection works again.
  await pause(0);
  client.http.authedRequest = authedRequest;
  // The change from Reconnecting to Syncing is what makes keepInLine run again; no record of the
  // account has changed here.
  client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Reconnecting);
  await vi.waitFor(() => expect(ids()).toEqual([ALERT, QUIET, "!room"]));
  stop();
});

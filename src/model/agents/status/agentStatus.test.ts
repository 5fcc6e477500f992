import { expect, test } from "vitest";
import { deriveAgentStatus } from "./agentStatus.ts";
import { agentStatusText } from "./agentStatusText.ts";

const NOW = 10_000_000;
const online = { state: "online" };
const said = (content: unknown, minutesAgo = 0) => ({ content, timestamp: NOW - minutesAgo * 60_000 });

test.each([
  [{ state: "offline", lastActiveAgo: 1000 }, {}, null, { kind: "offline", since: NOW - 1000 }],
  [null, { who: "Ann" }, null, { kind: "waiting", who: "Ann" }],
  [null, undefined, said({ state: "working" }), null],
  [online, undefined, said({ state: "working", note: " Tests " }, 29), { kind: "working", note: "Tests" }],
  [online, undefined, said({ state: "working" }, 30), { kind: "idle" }],
  [online, undefined, said({ state: "done", note: 7 }), { kind: "done" }],
  [online, undefined, said({ state: "paused" }), { kind: "idle" }],
])("presence %j, waiting for %s, after %j", (presence, waitingFor, event, expected) => {
  expect(deriveAgentStatus(presence, waitingFor, event, NOW)).toEqual(expected);
});

const awayFor = (days: number) => agentStatusText({ kind: "offline", since: Date.now() - days * 86_400_000 });

test("an agent that has been away for days names the day", () => {
  expect([awayFor(0), awayFor(6)]).toEqual([expect.stringMatching(/ \d+:\d\d/), expect.not.stringMatching(/:/)]);
});

/*
 * Checks which sign-in requests count as open and in what order the agents get their turn. Small
 * builders make Matrix events around a fixed NOW, so no case depends on the clock.
 */
import { MatrixEvent } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { inOrderOfAsking, selectOpenComputerSigninRequests } from "./computerSigninRequests.ts";

const NOW = 1_000_000;
const SCOUT = "@scout:localhost";
const WREN = "@wren:localhost";

const isMyAgent = (userId: string) => userId === SCOUT || userId === WREN;
const event = (type: string, content: object, sender: string, sentTs: number) =>
  new MatrixEvent({ type, content, sender, origin_server_ts: sentTs });
const ask = (
  id: string,
  sentTs: number,
  { sender = SCOUT, ...more }: Record<string, unknown> & { sender?: string } = {},
) => {
  // Ends one millisecond after NOW, the shortest time that still counts as open; an end at NOW
  // itself has lapsed. Further fields overwrite these, even with values of the wrong type.
  const request = { id, choices: [12, 47, 85], expires_ts: NOW + 1, ...more };
  return event("m.room.message", { "com.wyndlark.signin_request": request }, sender, sentTs);
};
/**
 * The sender is nobody's agent on purpose: a result settles a request by its ID alone.
 */
const answered = (id: string) => event("com.wyndlark.signin_result", { id }, "@anybody:localhost", 99);

test.each<[string, MatrixEvent[], string[]]>([
  ["a request", [ask("a", 1)], ["a"]],
  ["a stranger's", [ask("a", 1, { sender: "@mal:localhost" })], []],
  ["one under its agent's name", [ask(`a${SCOUT}`, 1)], [`a${SCOUT}`]],
  ["one that is for another agent", [ask(`a${WREN}`, 1)], []],
  ["one that has lapsed", [ask("a", 1, { expires_ts: NOW })], []],
  ["one whose end is a text", [ask("a", 1, { expires_ts: String(NOW + 1) })], []],
  ["one with two numbers", [ask("a", 1, { choices: [12, "47", 85] })], []],
  ["one that was answered", [ask("a", 1), answered("a")], []],
  ["one that the user has closed", [ask("closed", 1)], []],
  ["a new one after an answered one", [ask("a", 1), answered("a"), ask("b", 2)], ["b"]],
  ["an older one that comes after a closed one", [ask("closed", 2), ask("a", 1)], []],
  ["one older than another agent's closed one", [ask("closed", 2), ask("w", 1, { sender: WREN })], ["w"]],
])("%s", (_, events, open) => {
  // "closed" stands for a request that the user has dismissed. Sent at 2, it also settles what the
  // same agent asked at 1, but not another agent's request from that time.
  const found = selectOpenComputerSigninRequests(events, isMyAgent, NOW, new Set(["closed"]));
  expect(found.map(({ id }) => id)).toEqual(open);
});

// Scout asked at 1 and again at 3, Wren at 2. Scout keeps the first place that s1 earned, but is
// shown with s2, its newest request.
test("each agent has its turn with its newest request, whoever asked first", () => {
  const events = [ask("w", 2, { sender: WREN }), ask("s2", 3), ask("s1", 1)];
  const inTurn = inOrderOfAsking(selectOpenComputerSigninRequests(events, isMyAgent, NOW));
  expect(inTurn).toMatchObject([
    { id: "s2", agentId: SCOUT },
    { id: "w", agentId: WREN },
  ]);
});

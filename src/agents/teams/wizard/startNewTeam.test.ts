/*
 * Runs the warm-up code against a small homeserver held in two variables, state and messages,
 * which are reset before each test. The tests seed those, call the code and read back what was
 * written. They cover the record of sent warm-ups, the fallback to the user's messages, what
 * happens when messages stay encrypted, and the text of the topic.
 */
import { createClient, type MatrixClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { MadeTeam } from "./createTeam.ts";
import { findSentWarmups, recordWarmupSent } from "./sentWarmups.ts";
import { startNewTeam } from "./startNewTeam.ts";
import { buildWarmup, type Warmup } from "./warmupContent.ts";

/**
 * This room is never put into the client's store, so finishing the set-up has to fall back on the
 * record in made.
 */
const ROOM = "!team:server";
const WARMUPS_STATE = "com.wyndlark.team_warmups";
const TEAM_STATE = "com.wyndlark.team";
const agents = [
  { role: "build", userId: "@b/1:server", name: "<Bob>", made: true },
  { role: "qa", userId: "@q:server", name: "Quinn", made: true },
];
const made: MadeTeam = {
  roomId: ROOM,
  team: { version: 1, name: "Recipes", goal: "", shape: "build-qa", rules: 1, roles: {}, setup: "pending" },
  agents,
};

let state: Record<string, object>;
let messages: object[];
let client: MatrixClient;

/** A homeserver that keeps the state it is sent, and has only the given messages. */
async function answer(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  // State requests are told by their path and keyed by event type alone, which is enough with one
  // room and empty state keys. Other requests get the message list.
  const url = new URL(String(input));
  const type = /\/state\/([^/]+)/.exec(url.pathname)?.[1];
  if (!type) return Response.json({ chunk: messages });
  if (init?.method === "PUT") {
    state[type] = JSON.parse(String(init.body));
    return Response.json({ event_id: "$state" });
  }
  // The 404 matters: the code reads it as nothing noted so far, while other errors would make the
  // lookup fail.
  return state[type] ? Response.json(state[type]) : Response.json({ errcode: "M_NOT_FOUND" }, { status: 404 });
}

beforeEach(() => {
  state = {};
  messages = [];
  client = createClient({ baseUrl: "https://server", userId: "@ann:server", accessToken: "token", fetchFn: answer });
});
afterEach(() => {
  // The fake timers of one test would otherwise leave later ones waiting on a clock that nobody
  // moves.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const unreadable = { type: "m.room.encrypted", event_id: "$1", sender: "@ann:server", room_id: ROOM, content: {} };
/**
 * Built with the real buildWarmup, so that the marker searched for is the one that is sent.
 */
const sentAs = (warmup: Warmup) => ({
  ...unreadable,
  type: "m.room.message",
  content: buildWarmup(warmup, agents),
});

test("a second warm-up is noted beside the first, which no sync has brought yet", async () => {
  // The client never syncs here, so the second call can know "$hello" just by asking the server.
  // Writing without that would replace the record and lose the first ID.
  await recordWarmupSent(client, ROOM, "hello", "$hello");
  await recordWarmupSent(client, ROOM, "topic", "$topic");
  expect(state[WARMUPS_STATE]).toEqual({ hello: "$hello", topic: "$topic" });
});

test("the room's record tells what was sent, or the user's own messages", async () => {
  // "hello" comes from the record and "topic" from the message, so both sources are needed for the
  // full answer.
  state[WARMUPS_STATE] = { hello: "$hello" };
  messages = [sentAs("topic")];
  expect([...(await findSentWarmups(client, ROOM, ["hello", "topic"]))]).toEqual(["hello", "topic"]);
});

test("messages that can't be read hold up only what they may have said", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.useFakeTimers();
  state[WARMUPS_STATE] = { hello: "$hello" };
  messages = [unreadable];
  // The record settles "hello", but "topic" might be in the encrypted message, so the search waits
  // for it to become readable.
  const withTopic = startNewTeam(client, made, new Set<Warmup>(["hello", "topic"]), new Set());
  // A little more than the 20 seconds after which the wait gives up.
  await vi.advanceTimersByTimeAsync(21_000);
  expect(await withTopic).toBe("agents.newTeam.startFailed");
  // Ending the set-up is the last stage, so a failed check must leave the team's record unwritten.
  expect(state[TEAM_STATE]).toBeUndefined();

  // With "hello" alone the record answers everything, and the unreadable message isn't even
  // fetched.
  expect(await startNewTeam(client, made, new Set<Warmup>(["hello"]), new Set())).toBeUndefined();
  // The start before has written the team's record too; clearing it proves that the next start,
  // with nothing wanted, writes it itself and without "setup".
  state = {};
  expect(await startNewTeam(client, made, new Set(), new Set())).toBeUndefined();
  expect(state[TEAM_STATE]).toEqual({ version: 1, name: "Recipes", goal: "", shape: "build-qa", rules: 1, roles: {} });
});

test("the first topic names everybody, and who closes it", () => {
  // The name "<Bob>" and the slash in the user ID are there for the escaping: the plain body keeps
  // the name as it is, the HTML turns it into "&lt;Bob&gt;", and the link has "%2F" for the slash.
  const content = buildWarmup("topic", agents);
  expect(content).toMatchObject({
    body: "Tell me your favourite saying\n\n@<Bob> @Quinn one line each, here in the topic. Quinn, close it once everyone has answered.",
    formatted_body:
      'Tell me your favourite saying<br><br><a href="https://matrix.to/#/%40b%2F1%3Aserver">@&lt;Bob&gt;</a> <a href="https://matrix.to/#/%40q%3Aserver">@Quinn</a> one line each, here in the topic. Quinn, close it once everyone has answered.',
  });
  // With Bob alone there is no "qa", so the text ends after the request.
  expect(buildWarmup("topic", agents.slice(0, 1)).body).toMatch(/@<Bob> one line each, here in the topic\.$/);
});

/*
 * Cuts the connection between a front and its homeserver at chosen requests and checks what is
 * left when creating, deleting, moving or signing in an agent goes wrong. The line fixture starts
 * a small proxy and a second front that reaches the homeserver through it. Tests send the call
 * under test to line.origin and look at the outcome through front.origin, which the refusals don't
 * touch. The admit function is the shared state: a test swaps it, and the proxy reads it anew for
 * each request. The last test does without the line and stops the homeserver itself.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { mergeTests } from "@playwright/test";
import { freePort } from "../../deployment/freePort.ts";
import { proxyRequest } from "../../deployment/front/proxyRequest.ts";
import { sendJson } from "../../deployment/front/sendJson.ts";
import { callHomeserver } from "../../deployment/homeserver/callHomeserver.ts";
import { makeAccount } from "../harness/accounts.ts";
import { askToSignIn } from "../harness/agentSignin.ts";
import { askDirectory, callDirectory, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { test as withOwnHomeserver } from "../harness/ownHomeserver.ts";
import { afterQuestion, allow, allowed, invitations, isAlive, mine, refusal, test as withFronts } from "./steps.ts";

interface Line {
  /** A front whose requests to the homeserver go over this line. */
  origin: string;
  /** Decides on each of them: false refuses it. */
  admit(path: string): boolean | Promise<boolean>;
}

const test = mergeTests(withFronts, withOwnHomeserver).extend<{ line: Line }>({
  // The order matters: the proxy has to listen before the second front starts, as that front gets
  // its address as the homeserver's. It keeps the real service token, so the homeserver can't tell
  // the two fronts apart by it.
  line: async ({ homeserver, anotherFront }, provide) => {
    const port = await freePort();
    const server = createServer(async (request, response) => {
      // Looks up admit when a request comes in, so a newly assigned function holds from the next
      // request on. As the result is awaited, a test can also hold a request back until something
      // else has happened.
      if (await line.admit(request.url ?? "")) await proxyRequest(request, response, homeserver, line.origin);
      else sendJson(response, 404, { errcode: "M_UNRECOGNIZED", error: "Unrecognized request" });
    }).listen(port, "127.0.0.1");
    // The listening event comes in a later tick than the call to listen, so waiting for it here
    // can't miss it.
    await once(server, "listening");
    const access = { url: `http://127.0.0.1:${port}`, serviceToken: homeserver.serviceToken };
    const { origin } = await anotherFront({ homeserver: access });
    const line: Line = { origin, admit: () => true };
    await provide(line);
    // Closing alone would leave kept-alive connections open, so those are ended too.
    server.close().closeAllConnections();
  },
});

// Runs these tests one after another in the order of the file, and goes on with the next one when
// one fails.
test.describe.configure({ mode: "default" });

/** Runs a call with its first request refused, then with its second, and so on until it succeeds. */
async function failEachStep(line: Line, round: (fail: () => void) => Promise<{ status: number }>): Promise<void> {
  // If a call makes five requests, rounds 1 to 5 refuse one each, and round 6 succeeds because no
  // sixth request comes. The step is therefore one more than the number of failed rounds, and
  // demanding more than 4 proves that at least four places were tried. Without that, a call that
  // never used the line would pass at step 1.
  for (let step = 1; ; step++) {
    let count = 0;
    // Refuses exactly one request: at step 2 the counter gives true for 1, false for 2 and true
    // for 3, so whatever the front does after the failure gets through. Counting starts when the
    // round calls this function, which keeps its preparations out of the count.
    const answer = await round(() => (line.admit = () => ++count !== step));
    // Opens the line again before the next round prepares itself over it.
    line.admit = () => true;
    if (answer.status === 200) return expect(step).toBeGreaterThan(4);
    expect(answer).toMatchObject(refusal(502, "M_UNKNOWN"));
  }
}

test("a creation that fails at any step leaves no agent and no invitation", async ({ line, front, account }) => {
  await failEachStep(line, async (fail) => {
    // Each round starts by checking what the one before left behind. The successful round ends the
    // loop, so its agent never meets this check.
    expect(await mine(front.origin, account)).toEqual([]);
    expect(await invitations(front.origin, account)).toEqual([]);
    fail();
    return await askDirectory(line.origin, "create", { name: crypto.randomUUID() }, account);
  });
});

test("an agent stays listed until its deletion is through", async ({ line, front, account }) => {
  const { userId } = await makeAgent(front.origin, account, "Scout");
  const session = await (await allowed(front.origin, account, userId, "Desk")).session();
  // The same deletion is repeated until it succeeds, so a half-done one must leave the agent
  // listed and must be possible to take up again.
  await failEachStep(line, async (fail) => {
    expect(await mine(front.origin, account)).toHaveLength(1);
    fail();
    return await askDirectory(line.origin, "delete", { user_id: userId }, account);
  });
  expect(await isAlive(front.origin, session)).toBe(false);
});

test("a deletion stops the agent before it goes through its rooms", async ({ line, front, account }) => {
  const { userId } = await makeAgent(front.origin, account, "Scout");
  const session = await (await allowed(front.origin, account, userId, "Desk")).session();
  // Refuses by path instead of by count. The deletion as a whole answers 502, yet the session is
  // dead, which shows that it was ended before the rooms were asked for.
  line.admit = (path) => !path.includes("/joined_rooms");
  expect(await askDirectory(line.origin, "delete", { user_id: userId }, account)).toMatchObject({ status: 502 });
  expect(await isAlive(front.origin, session)).toBe(false);
});

test("a move that fails at any step is not shown as done", async ({ line, front, account }) => {
  await failEachStep(line, async (fail) => {
    // Every round moves a new agent, and at(-1) below picks it out as the newest, which relies on
    // the list being in order of creation.
    const { userId } = await makeAgent(front.origin, account, crypto.randomUUID());
    const before = await (await allowed(front.origin, account, userId, "Desk")).session();
    const move = await askToSignIn(line.origin, userId, "Laptop");
    await afterQuestion(line.origin, account, userId);
    // The question was asked and seen over the open line, so the refused step is counted from the
    // answer on.
    fail();
    const answer = await allow(line.origin, account, move);
    const isDone = answer.status === 200;
    // Until the answer is 200, the old computer must still be shown, however many steps had gone
    // through before.
    expect((await mine(front.origin, account)).at(-1)).toMatchObject({ computer: isDone ? "Laptop" : "Desk" });
    if (isDone) expect(await isAlive(front.origin, before)).toBe(false);
    return answer;
  });
});

test("a log-in that a deletion overtakes leaves no session", async ({ line, front, homeserver, account }) => {
  const { userId } = await makeAgent(front.origin, account, "Scout");
  const signin = await allowed(line.origin, account, userId, "Desk");
  // Holds the log-in back until the deletion is done, then lets it through, so it reaches the
  // homeserver too late. The deletion goes through the other front, as its requests would
  // otherwise pass through this function as well.
  line.admit = async (path) => {
    if (path.includes("/login")) await callDirectory(front.origin, "delete", { user_id: userId }, account);
    return true;
  };
  await expect(signin.session()).rejects.toThrow("403");
  // Asks the homeserver itself, since a refused log-in could still have left a device there.
  expect(await callHomeserver(homeserver, `/_synapse/admin/v2/users/${userId}/devices`)).toMatchObject({ total: 0 });
});

test("whoever let a device in hears so, also when their other devices can't be told", async ({ line, account }) => {
  async function ask(step: string, fields: object) {
    const response = await fetch(`${line.origin}/_synapse/client/wyndlark/signin/v1/${step}`, {
      method: "POST",
      headers: { Authorization: `Bearer ${account.accessToken}` },
      body: JSON.stringify(fields),
    });
    return await response.json();
  }
  // Splits the number from the ticket: the answer carries both, while waiting takes the ticket
  // alone.
  const { number, ...ticket } = await ask("request", { user: account.username, device_name: "Desk" });
  line.admit = (path) => !path.includes("signin_result");
  // The refused request must not turn the answer into an error, and the waiting device still
  // learns that it was allowed.
  expect(await ask("answer", { ...ticket, allow: true, number })).toEqual({});
  expect(await ask("wait", ticket)).toMatchObject({ status: "allowed" });
});

test("owners and agents outlast a restart", async ({ front, anotherFront, ownHomeserver }) => {
  const ann = await makeAccount(front.origin);
  const { userId } = await makeAgent(front.origin, ann, "Scout", { about: "Looks" });
  const session = await (await allowed(front.origin, ann, userId, "Desk")).session();
  const before = await mine(front.origin, ann);
  await ownHomeserver.stop();
  expect(await askDirectory(front.origin, "info", { user_id: userId }, ann)).toMatchObject(refusal(502, "M_UNKNOWN"));
  await ownHomeserver.start();

  // A newly started front has nothing in memory, so what it knows of owners and agents must come
  // from what outlived the stop.
  const { origin } = await anotherFront();
  expect(await mine(origin, ann)).toEqual(before);
  expect(await callDirectory(origin, "info", { user_id: userId }, session)).toMatchObject({ owner: ann.userId });
  await (await allowed(origin, ann, userId, "Laptop")).session();
  // Replacing the computer through the new front still ends the session that was opened through
  // the old one.
  expect(await isAlive(origin, session)).toBe(false);
});

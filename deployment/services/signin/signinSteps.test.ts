// @vitest-environment node
import { once } from "node:events";
import { createServer } from "node:http";
import { setImmediate } from "node:timers/promises";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { ServiceStep } from "../answerStep.ts";
import { LoginTokens } from "./loginTokens.ts";
import { SigninRequests } from "./signinRequests.ts";
import { signinSteps } from "./signinSteps.ts";

const MINUTE = 60_000;
const ANN = "@ann:localhost";

/** Never answers. */
const homeserver = createServer(() => {});
let requests: SigninRequests;
let ask: (step: string, body: object, caller: string) => Promise<object>;

beforeAll(async () => {
  await once(homeserver.listen(0, "127.0.0.1"), "listening");
});
afterAll(() => {
  // `close` only stops new connections. Requests that never get an answer would keep theirs open,
  // so these are cut as well.
  homeserver.close();
  homeserver.closeAllConnections();
});

// Each test gets its own steps, and with them new counts: the calls of one test would else use up
// the limits of the next.
beforeEach(() => {
  const address = homeserver.address();
  const url = `http://127.0.0.1:${typeof address === "object" && address?.port}`;
  const times = { requestMs: 5 * MINUTE, offerMs: 10 * MINUTE, tokenMs: MINUTE };
  requests = new SigninRequests(new LoginTokens(), times);
  const steps: Record<string, ServiceStep | undefined> = signinSteps({ url, serviceToken: "" }, requests);
  ask = async (step, body, caller) => (await steps[step]?.({ ...body }, undefined, caller)) ?? {};
});

test("a new device gets its number before anybody has looked for the account, so that its time tells nothing", async () => {
  // A step that waited for the homeserver would hang here until the test timed out.
  expect(await ask("request", { user: "ann" }, "10.0.0.1")).toMatchObject({ number: expect.any(Number) });
});

test.each(["request", "scan", "methods"])("%s is refused to who asks too often, and to nobody else", async (step) => {
  // A refusal by the limit comes before `setImmediate` fires. A call that is still waiting for the
  // homeserver by then counts as let through.
  const isRefused = (caller: string) =>
    Promise.race([
      ask(step, {}, caller).then(
        () => false,
        () => true,
      ),
      setImmediate(false),
    ]);
  const refused = await Promise.all(Array.from({ length: 31 }, () => isRefused("10.0.0.1")));
  // Places count from zero: the first 30 calls pass, and the 31st is the first to be refused.
  expect(refused.indexOf(true)).toBe(30);
  expect(await isRefused("10.0.0.2")).toBe(false);
});

test("strangers who do what they can with what all callers share keep out nobody else", async () => {
  // Eight callers take turns. After 40 guesses each has five of their own and 35 of others, which
  // makes 5/10 + 35/60, more than 1, so the remaining 360 are refused and not counted. A newcomer
  // stands at 0/10 + 40/60 and gets through.
  const strangers = Array.from({ length: 400 }, (_, place) => `10.0.1.${place % 8}`);
  const guesses = await Promise.allSettled(strangers.map((caller) => ask("claim", { code: "guess" }, caller)));
  expect(String(Object.values(guesses.at(-1) ?? {}))).toContain("Too many tries");
  const { code } = requests.offer(ANN);
  expect(await ask("claim", { code }, "10.0.0.1")).toHaveProperty("request_id");
});

/*
 * Checks the agents API functions with a real Matrix client whose fetch is replaced, so that
 * requests pass through the SDK without a network. The helper returns the client along with the
 * list of bodies it sent; the last test needs neither and only sorts errors.
 */
import { createClient, HTTPError, MatrixError } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { answerAgentSignIn, fetchMyAgents, isAgentsApiUnavailable, updateAgent } from "./agentsApi.ts";

/** Answers every call with the same reply, and keeps what was sent. */
function directory(reply: object = {}) {
  // Filled in the order of the calls, with undefined for one without a text body.
  const sent: unknown[] = [];
  const fetchFn = async (_url: unknown, request?: RequestInit) => {
    sent.push(typeof request?.body === "string" ? JSON.parse(request.body) : undefined);
    // Builds a new response each time, as a body can be read only once.
    return Response.json(reply);
  };
  return { client: createClient({ baseUrl: "https://x", fetchFn }), sent };
}

test("an agent is read with what its entry lacks", async () => {
  // Lacks about, which is read as "", while the empty computer becomes undefined and the 1 of
  // backup becomes true.
  const { client } = directory({
    agents: [{ user_id: "@a:x", created_ts: 1, signed_in: true, computer: "", backup: 1 }],
  });
  expect(await fetchMyAgents(client)).toEqual([
    { userId: "@a:x", createdTs: 1, signedIn: true, about: "", computer: undefined, backup: true },
  ]);
  // A list that is null must fail, and not pass for having no agents.
  await expect(fetchMyAgents(directory({ agents: null }).client)).rejects.toThrow();
});

test("only what has changed is sent, also when it was cleared", async () => {
  const { client, sent } = directory();
  await updateAgent(client, "@a:x", { about: "" });
  await answerAgentSignIn(client, "r", { allow: false });
  expect(sent).toEqual([
    { user_id: "@a:x", about: "" },
    { request_id: "r", allow: false },
  ]);
});

// A 404 counts only with M_UNRECOGNIZED, while a 405 counts even without a code. A plain HTTPError
// doesn't, despite its 404.
test.each([
  [new MatrixError({ errcode: "M_UNRECOGNIZED" }, 404), true],
  [new MatrixError({ errcode: "M_NOT_FOUND" }, 404), false],
  [new MatrixError({}, 405), true],
  [new MatrixError({ errcode: "M_UNKNOWN" }, 500), false],
  [new HTTPError("Not found", 404), false],
])("%s says that there is no directory: %s", (error, expected) => {
  expect(isAgentsApiUnavailable(error)).toBe(expected);
});

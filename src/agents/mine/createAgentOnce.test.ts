/*
 * Checks `createAgentOnce` against fake directories that answer by the last part of the URL. One
 * loses answers, so that a retry has to find the agent made before; the other makes two agents for
 * one request, so that the newer one has to go. In the first test the order of calls matters,
 * since each try depends on what the one before has left behind.
 */
import { createClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { createAgentOnce } from "./createAgentOnce.ts";

/** A directory that makes an agent at each call. Its first answer to that gets lost, and so does the next list. */
function forgetfulDirectory() {
  const agents = [{ user_id: "@scout:x", about: "Scouts" }];
  let isLost = true;
  let lists = 0;
  // The counters live in this closure, so one directory serves one test. The second "mine" fails,
  // which is the list that the second try loads.
  return async (url: URL | RequestInfo) => {
    const step = String(url).replace(/.*\//, "");
    if (step === "mine" && ++lists === 2) throw new TypeError("Failed to fetch");
    if (step !== "create") return Response.json(step === "mine" ? { agents } : { displayname: "Scout" });
    const user_id = `@scout-${agents.length + 1}:x`;
    // Added before the error is thrown: the agent exists although its maker gets no answer.
    agents.push({ user_id, about: "Scouts" });
    if (isLost) {
      isLost = false;
      throw new TypeError("Failed to fetch");
    }
    return Response.json({ user_id, room_id: "!chat" });
  };
}

test("an agent that its maker never heard of is taken up by the next try, and by no later one", async () => {
  const client = createClient({ baseUrl: "https://x", userId: "@me:x", fetchFn: vi.fn(forgetfulDirectory()) });
  setActiveClient(client);
  await useMyAgentsStore.getState().load();
  const create = () => createAgentOnce(client, "Scout", "Scouts");
  // The first try loses the answer to "create". The second can't load the list and gives up before
  // it asks for another agent.
  for (const _lost of ["answer", "list"]) await expect(create()).rejects.toThrow();
  expect(await create()).toEqual({ userId: "@scout-2:x" });
  expect(await create()).toEqual({ userId: "@scout-3:x", roomId: "!chat" });
});

test("of two agents that a repeated request has made, the first stays", async () => {
  const agents: object[] = [{ user_id: "@old:x", created_ts: 1 }];
  const deleted: unknown[] = [];
  const fetchFn = vi.fn<typeof fetch>(async (url, request) => {
    const step = String(url).replace(/.*\//, "");
    const { user_id } = JSON.parse(String(request?.body ?? "{}"));
    if (step === "delete") deleted.push(user_id);
    if (step === "create") {
      for (const number of [1, 2]) agents.push({ user_id: `@scout-${number}:x`, created_ts: 100_000 + number });
    }
    return Response.json(
      step === "create"
        ? { user_id: "@scout-2:x", room_id: "!chat" }
        : step === "mine"
          ? { agents }
          : { displayname: "Scout" },
    );
  });
  const client = createClient({ baseUrl: "https://x", userId: "@you:x", fetchFn });
  setActiveClient(client);
  expect(await createAgentOnce(client, "Scout", "")).toEqual({ userId: "@scout-1:x" });
  expect(deleted).toEqual(["@scout-2:x"]);
  expect(useMyAgentsStore.getState().agents.map(({ userId }) => userId)).toEqual(["@old:x", "@scout-1:x"]);
});

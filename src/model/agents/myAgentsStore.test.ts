import { createClient } from "matrix-js-sdk";
import { beforeEach, expect, test, vi } from "vitest";
import { deleteAgent } from "../../app/client/agentsApi.ts";
import { setActiveClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useMyAgentsStore } from "./myAgentsStore.ts";

let users = 0;
let listed: string[] = [];
let requests: string[] = [];
/** Held back until then, with the list as it was when it was asked for. */
let release: Promise<void> | undefined;

async function answer(url: URL): Promise<object> {
  const path = decodeURIComponent(url.pathname).replace(/.*\/(v1|v3)\//, "");
  requests.push(path);
  if (path === "mine") {
    const agents = listed.map((user_id) => ({ user_id, signed_in: true }));
    await release;
    return { agents };
  }
  return path.startsWith("profile") ? { displayname: "Scout" } : {};
}

let hasDirectory = true;

const fetchFn = async (url: unknown) => {
  const reply = await answer(new URL(String(url)));
  return hasDirectory ? Response.json(reply) : Response.json({ errcode: "M_UNRECOGNIZED" }, { status: 404 });
};

function signIn(userId: string): void {
  useSessionStore.setState({ userId });
  setActiveClient(createClient({ baseUrl: "https://x", userId, fetchFn }));
}

beforeEach(() => {
  listed = ["@a:x", "@b:x"];
  requests = [];
  release = undefined;
  hasDirectory = true;
  signIn(`@me${(users += 1)}:x`);
});

const load = () => useMyAgentsStore.getState().load();
const shown = () => useMyAgentsStore.getState().agents.map(({ userId }) => userId);

test("a load that began before a deletion doesn't bring the agent back", async () => {
  await load();
  const held = Promise.withResolvers<void>();
  release = held.promise;
  const running = load();
  await deleteAgent(requireClient(), "@a:x");
  useMyAgentsStore.getState().remove("@a:x");
  listed = ["@b:x"];
  held.resolve();
  await running;
  expect(shown()).toEqual(["@b:x"]);
  expect(useMyAgentsStore.getState().status).toBe("ready");
});

test("a second load that finds nothing new costs one request and changes no object", async () => {
  await load();
  const { agents } = useMyAgentsStore.getState();
  expect(agents).toMatchObject([{ name: "Scout", signedIn: true }, { name: "Scout" }]);
  requests = [];
  await load();
  expect(requests).toEqual(["mine"]);
  expect(useMyAgentsStore.getState().agents).toBe(agents);

  listed.push("@c:x");
  await load();
  expect(useMyAgentsStore.getState().agents[0]).toBe(agents[0]);
  expect(shown()).toEqual(["@a:x", "@b:x", "@c:x"]);
});

test("the next user never sees them, and the first one sees them again at once", async () => {
  const first = `@me${users}:x`;
  await load();
  release = new Promise(() => {});
  signIn("@next:x");
  void load();
  expect(useMyAgentsStore.getState()).toMatchObject({ agents: [], status: "loading" });
  signIn(first);
  release = undefined;
  const loading = load();
  const kept = useMyAgentsStore.getState().agents;
  expect(shown()).toEqual(["@a:x", "@b:x"]);
  await loading;
  expect(useMyAgentsStore.getState().agents).toBe(kept);
});

test("a server without a directory goes on saying so while it is asked again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  hasDirectory = false;
  await load();
  const again = load();
  expect(useMyAgentsStore.getState().status).toBe("unavailable");
  hasDirectory = true;
  await again;
  expect(useMyAgentsStore.getState()).toMatchObject({ status: "ready", agents: [{}, {}] });
});

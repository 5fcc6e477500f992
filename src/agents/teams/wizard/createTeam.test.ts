/*
 * Checks that repeated tries don't make things twice, using a real Matrix client over a fake
 * fetch. The first test loses the answer to each room creation and expects the next try to find
 * the room. The second gives makeTeamAgent an agent that is already remembered and looks at the
 * requests it sends.
 */
import { createClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { makeTeamAgent } from "../cards/makeTeamAgent.ts";
import { createTeam } from "./createTeam.ts";

const ME = "@ann:server";
const PLAN = { name: "Recipes", goal: "Share them" };
const scout = {
  key: "build",
  role: "build",
  fill: { kind: "existing", userId: "@scout:server", name: "Scout" } as const,
};

test("a team whose making had no answer is taken up, also while the sync hasn't recovered", async () => {
  // One list of state events per created room; the index serves as the room ID, so the first is
  // "!0".
  const rooms: { sender: string; type: string; state_key: string; content: object }[][] = [];
  const client = createClient({
    baseUrl: "https://server",
    userId: ME,
    async fetchFn(url, { body } = {}) {
      const path = String(url);
      if (path.endsWith("/joined_rooms")) return Response.json({ joined_rooms: rooms.map((_, index) => `!${index}`) });
      // The path is decoded first because the "!" of a room ID may be escaped in it.
      // "rooms/!0/state" gives "0", the index into rooms.
      const asked = /rooms\/!(\d+)\/state$/.exec(decodeURIComponent(path))?.[1];
      if (asked) return Response.json(rooms[Number(asked)]);
      // Whatever is neither of the two lookups is taken for a room creation. The room is stored
      // before the throw below, so the server has it while the client sees a failure.
      const { initial_state: state } = JSON.parse(String(body));
      rooms.push(
        [{ type: "m.room.create", state_key: "", content: {} }, ...state].map((event) => ({ ...event, sender: ME })),
      );
      throw new TypeError("Failed to fetch");
    },
  });
  // Without a sync token createTeam wouldn't ask the server for an earlier room. The store still
  // holds no rooms, so the server's answer is the sole source.
  client.store.setSyncToken("since");
  const make = async (plan = PLAN) => {
    const made = await createTeam(client, { ...plan, members: [scout] }, new Map()).catch(() => undefined);
    return made?.roomId;
  };

  expect(await make()).toBeUndefined();
  expect(await make()).toBe("!0");
  // Another name makes it another team: "!0" doesn't match, a second room is created, and its
  // answer is lost as well. Hence two rooms after three tries.
  expect(await make({ ...PLAN, name: "Others" })).toBeUndefined();
  expect(rooms).toHaveLength(2);
});

test("an agent made by a try that failed gets the description that was written since", async () => {
  const fetchFn = vi.fn(async (_url: URL | RequestInfo, _init?: RequestInit) => Response.json({}));
  const client = createClient({ baseUrl: "https://server", userId: ME, fetchFn });
  // The remembered text is "Builds", while the member below now asks for "Builds boats".
  const made = new Map([["build", { userId: "@scout:server", name: "Scout", about: "Builds" }]]);
  const member = {
    key: "build",
    role: "build",
    fill: { kind: "new", name: "Scout", description: "Builds boats" } as const,
  };
  // The second round must find the new description remembered in the map and send nothing, which
  // leaves a single update in the calls.
  for (const _try of [1, 2]) {
    expect(await makeTeamAgent(client, member, ["build"], made)).toMatchObject({ userId: "@scout:server", made: true });
  }
  expect(fetchFn.mock.calls.map(([url, init]) => [String(url).replace(/.*\//, ""), init?.body])).toEqual([
    ["update", JSON.stringify({ user_id: "@scout:server", about: "Builds boats" })],
  ]);
});

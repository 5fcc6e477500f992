/*
 * Checks that trying again after a failure doesn't make a second group, and what failed
 * invitations lead to. The client is a real one whose server calls are replaced by spies, and a
 * record of rooms plays the server.
 */
import { createClient, type MatrixClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";

type State = Awaited<ReturnType<MatrixClient["roomState"]>>;

/** As a page has it that has just loaded. */
async function loadCreateGroup() {
  // Drops the loaded modules, so the import below starts with fresh module state, as after a
  // reload.
  vi.resetModules();
  return (await import("./createGroup.ts")).createGroup;
}

test("a group whose creation had no answer is taken up by the next try, and no other one is", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  // Read anew at each call, so adding a room between two tries acts as if the server had made it
  // meanwhile.
  const rooms: Record<string, State> = {};
  const room = (sender: string, name: string) =>
    [
      { type: "m.room.create", state_key: "", sender, content: {} },
      { type: "m.room.name", state_key: "", sender, content: { name } },
    ] as unknown as State;
  vi.spyOn(client, "getJoinedRooms").mockImplementation(async () => ({ joined_rooms: Object.keys(rooms) }));
  vi.spyOn(client, "roomState").mockImplementation(async (roomId) => rooms[roomId] ?? []);
  const create = vi.spyOn(client, "createRoom").mockRejectedValue(new Error("Connection lost"));
  // The spaces are trimmed before names are compared, so this matches a room called "Boats".
  const boats = { name: " Boats ", description: "" };
  let createGroup = await loadCreateGroup();
  const attempt = async () => (await createGroup(client, [{ userId: "@bo:hs", name: "Bo" }], boats)).roomId;

  await expect(attempt()).rejects.toThrow("Connection lost");
  // One room has the right name but another creator, the next the right creator but another name.
  // Neither may be taken up, so the second try calls createRoom again.
  rooms["!theirs"] = room("@bo:hs", "Boats");
  rooms["!other"] = room("@me:hs", "Harbour");
  await expect(attempt()).rejects.toThrow("Connection lost");
  expect(create).toHaveBeenCalledTimes(2);

  rooms["!made"] = room("@me:hs", "Boats");
  expect(await attempt()).toBe("!made");
  // The earlier try ended with "!made", so the same details now ask for a new group.
  create.mockResolvedValue({ room_id: "!second" });
  expect(await attempt()).toBe("!second");

  // Never settles, like a request cut off by the end of the page.
  create.mockReturnValueOnce(new Promise(() => {}));
  void attempt();
  // Calls so far: two that failed, one for "!second" and this one. The wait matters, as "!third"
  // must appear only after the rooms known before were noted.
  await vi.waitFor(() => expect(create).toHaveBeenCalledTimes(4));
  createGroup = await loadCreateGroup();
  rooms["!third"] = room("@me:hs", "Boats");
  expect(await attempt()).toBe("!third");
});

test("one person whose server doesn't answer holds up no group, and a lost line leaves nobody out", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  vi.spyOn(client, "getJoinedRooms").mockResolvedValue({ joined_rooms: [] });
  vi.spyOn(client, "createRoom").mockResolvedValue({ room_id: "!made" });
  vi.spyOn(client, "members").mockResolvedValue({});
  const invite = vi.spyOn(client, "invite").mockResolvedValue({});
  // Ten go along with the creation, which leaves P10, P11 and P12 to be invited singly.
  const people = Array.from({ length: 13 }, (_, at) => ({ userId: `@p${at}:hs`, name: `P${at}` }));
  const createGroup = await loadCreateGroup();
  const attempt = () => createGroup(client, people, { name: "Boats", description: "" });

  invite.mockRejectedValueOnce(new Error("Timed out"));
  expect(await attempt()).toEqual({ roomId: "!made", missing: [people[10]] });
  expect(invite).toHaveBeenCalledTimes(3);
  // Now each invitation fails. P10 is let pass as one case, and P11, the second without an answer,
  // ends the try.
  invite.mockRejectedValue(new Error("Connection lost"));
  await expect(attempt()).rejects.toThrow("Connection lost");
});

/*
 * Checks which room counts as the notes-to-self chat and how one is made or forgotten, against a
 * fake client that holds rooms and direct-chat account data in memory. Writes through
 * setAccountData replace the content that later reads see, so a test can follow a change from the
 * call to the stored list. The forgotten rooms live in the tested module, not in the client, and
 * so carry over from one test to the next.
 */
import { KnownMembership, type MatrixClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { ensureNotesToSelfRoom, findNotesToSelfRoom, forgetNotesToSelfRoom } from "./notesToSelf.ts";

interface FakeRoom {
  membership?: string;
  creator?: string;
  joined?: number;
  invited?: number;
}

/** An account as far as notes to self need one. */
function fakeClient(rooms: Record<string, FakeRoom>, direct: unknown = Object.keys(rooms)) {
  // By default every fake room is listed under the user's own ID, so a test has to name only what
  // makes a room unfit.
  let content: Record<string, unknown> = { "@me:hs": direct, "@bob:hs": ["!bob"] };
  const client = {
    getUserId: () => "@me:hs",
    getSafeUserId: () => "@me:hs",
    http: { authedRequest: async () => content },
    on() {},
    off() {},
    isInitialSyncComplete: () => true,
    getSyncStateData: () => null,
    getAccountData: () => ({ getContent: () => content }),
    setAccountData: vi.fn(async (_type: string, changed: Record<string, unknown>) => void (content = changed)),
    createRoom: vi.fn(async () => {
      // The made room takes the defaults of getRoom: joined, created by the user, with one member
      // and nobody invited.
      rooms["!new"] = {};
      return { room_id: "!new" };
    }),
    getRoom(roomId: string) {
      const room = rooms[roomId];
      if (!room) return null;
      return {
        roomId,
        currentState: { getStateEvents: () => null },
        isSpaceRoom: () => false,
        getMyMembership: () => room.membership ?? KnownMembership.Join,
        getCreator: () => room.creator ?? "@me:hs",
        getJoinedMemberCount: () => room.joined ?? 1,
        getInvitedMemberCount: () => room.invited ?? 0,
      };
    },
  };
  return { client: client as unknown as MatrixClient, calls: client, direct: () => content };
}

test("only a room of one's own, with nobody else, is the notes-to-self chat", () => {
  const others = {
    "!left": { membership: KnownMembership.Leave },
    "!invited": { invited: 1 },
    "!two": { joined: 2 },
    "!theirs": { creator: "@bob:hs" },
  };
  // Both last rooms fit; the one listed first wins.
  expect(findNotesToSelfRoom(fakeClient({ ...others, "!mine": {}, "!older": {} }).client)).toBe("!mine");
  expect(findNotesToSelfRoom(fakeClient(others).client)).toBeUndefined();
  // Here the entry is a plain string instead of an array, which must read as no rooms.
  expect(findNotesToSelfRoom(fakeClient({ "!mine": {} }, "!mine").client)).toBeUndefined();
});

test("a double click makes one room, and a deleted one is replaced", async () => {
  const { client, calls, direct } = fakeClient({ "!deleted": {} });
  await forgetNotesToSelfRoom(client, "!deleted");
  expect(direct()).toEqual({ "@bob:hs": ["!bob"] });

  // Neither call is awaited before the other starts, so the second finds the creation of the first
  // still running.
  const rooms = await Promise.all([ensureNotesToSelfRoom(client), ensureNotesToSelfRoom(client)]);
  expect(rooms).toEqual(["!new", "!new"]);
  expect(calls.createRoom).toHaveBeenCalledTimes(1);
  expect(direct()).toEqual({ "@me:hs": ["!new"], "@bob:hs": ["!bob"] });
});

/*
 * Checks three decisions about rooms: whether an invitation is joined without asking, whether
 * somebody counts as a contact, and how the list of left rooms is read. The first runs on plain
 * facts. The other two get a hand-made client that answers from two records, one with account data
 * by type and one with rooms by id.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { isDmContact, readLeftRooms, shouldAutoJoin } from "./membershipRules.ts";

/**
 * The base case that gets joined. Each refused row below changes one field of it, so its false can
 * only come from that field.
 */
const invite = {
  me: "@me:hs",
  inviter: "@ann:hs",
  isDirect: false,
  inviterIsContact: true,
  blocked: false,
  leftBefore: false,
};

test.each([
  ["a contact's group", {}, true],
  ["a direct chat", { isDirect: true }, false],
  ["my own", { inviter: "@me:hs" }, false],
  ["nobody's", { inviter: undefined }, false],
  ["a stranger's", { inviterIsContact: false }, false],
  ["a blocked contact's", { blocked: true }, false],
  ["a group left before", { leftBefore: true }, false],
])("an invitation to %s", (_, facts, joined) => {
  expect(shouldAutoJoin({ ...invite, ...facts })).toBe(joined);
});

interface FakeRoom {
  mine?: string;
  theirs?: string;
  joined?: number;
}

/**
 * Has just the calls that the rules make. The cast hides what is absent, so a rule that starts to
 * call another client method fails here at run time, not in the type check.
 */
function clientWith(accountData: Record<string, unknown>, rooms: Record<string, FakeRoom> = {}): MatrixClient {
  const fake = {
    getAccountData: (type: string) => (type in accountData ? { getContent: () => accountData[type] } : undefined),
    getRoom: (roomId: string) => {
      const room = rooms[roomId];
      return (
        room && {
          getMyMembership: () => room.mine ?? "join",
          getMember: () => (room.theirs ? { membership: room.theirs } : null),
          getJoinedMemberCount: () => room.joined ?? 2,
        }
      );
    },
  };
  return fake as unknown as MatrixClient;
}

test.each<[string, Record<string, FakeRoom>, boolean]>([
  ["both joined", { "!a": { theirs: "join" } }, true],
  ["the partner left", { "!a": { theirs: "leave" } }, false],
  ["the partner only invited", { "!a": { theirs: "invite" } }, false],
  ["a partner not loaded, two joined", { "!a": { joined: 2 } }, true],
  ["left by me, another one joined", { "!a": { mine: "leave", theirs: "join" }, "!b": { theirs: "join" } }, true],
])("somebody is a contact: %s", (_, rooms, contact) => {
  // "!gone" has no entry in the rooms, so getRoom gives undefined for it, and each row also checks
  // that a listed but unknown room is skipped.
  const client = clientWith({ "m.direct": { "@ann:hs": ["!gone", ...Object.keys(rooms)] } }, rooms);
  expect(isDmContact(client, "@ann:hs")).toBe(contact);
});

test("a left-rooms list of another shape reads as empty", () => {
  expect(readLeftRooms(clientWith({}))).toEqual([]);
  expect(readLeftRooms(clientWith({ "im.wyndlark.left_rooms": { rooms: "!a" } }))).toEqual([]);
  expect(readLeftRooms(clientWith({ "im.wyndlark.left_rooms": { rooms: ["!a"] } }))).toEqual(["!a"]);
});

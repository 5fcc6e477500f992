/*
 * Runs readRoomRights on various power levels and compares the names of the granted rights with a
 * list.
 */
import { expect, test } from "vitest";
import { readRoomRights } from "./roomRights.ts";

// Each row gives a title, the power levels, the user's own level and the rights expected. In the
// last one nothing is a number, so the defaults of 50 and 0 apply and level 1 may only invite.
test.each<[string, unknown, number | undefined, string[]]>([
  ["no power levels", undefined, 100, []],
  ["no level of one's own", {}, undefined, []],
  ["a plain member", {}, 0, ["invite"]],
  ["a moderator", {}, 50, ["rename", "invite", "remove a member"]],
  ["an admin", {}, 100, ["rename", "invite", "remove a member", "remove a moderator"]],
  ["a name open to all", { events: { "m.room.name": 0 }, state_default: 100, invite: 1 }, 0, ["rename"]],
  ["raised levels", { state_default: 51, kick: 51 }, 50, ["invite"]],
  ["levels that are none", { events: null, state_default: null, kick: [] }, 1, ["invite"]],
])("rights with %s", (_, powerLevels, ownLevel, allowed) => {
  const { mayChange, mayInvite, mayRemove } = readRoomRights(powerLevels, ownLevel);
  const rights = {
    rename: mayChange("m.room.name"),
    invite: mayInvite,
    "remove a member": mayRemove(0),
    "remove a moderator": mayRemove(50),
  };
  // Refused rights become empty arrays, which flatMap drops.
  expect(Object.entries(rights).flatMap(([right, given]) => (given ? right : []))).toEqual(allowed);
});

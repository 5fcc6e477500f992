/*
 * Pins down which team records are accepted, how roles are normalized and worded, and how long a
 * local mark hides a pending set-up. Parsing and roles are tested as plain input and output. The
 * last test shares module state, since marks and listeners outlive a call, so it uses its own room
 * IDs and stops its listener.
 */
import { expect, test, vi } from "vitest";
import { markTeamSetupDone, onOwnTeamChange, withoutSetupIfDone } from "./roomTeam.ts";
import { parseTeamState, type TeamRecord } from "./teamRecord.ts";
import { describeTeamRole, normalizeTeamRole, roleDescription, roleLabel } from "./teamRoles.ts";

/**
 * Valid as it stands, so each record spread from it below is refused for the one field it changes.
 */
const CONTENT = { version: 1, name: " Recipe app ", goal: "Ship it", shape: "build-qa", rules: 1, roles: {} };

test.each([
  ["no record", undefined],
  ["another version", { ...CONTENT, version: 2 }],
  ["other rules", { ...CONTENT, rules: "1" }],
  ["another shape", { ...CONTENT, shape: "solo" }],
  ["a blank name", { ...CONTENT, name: " \n" }],
  ["a goal that is no text", { ...CONTENT, goal: { toString: "x" } }],
  ["a list of roles", { ...CONTENT, roles: ["lead"] }],
])("%s is no team", (_what, content) => {
  expect(parseTeamState(content)).toBeUndefined();
});

test("of a record stays what makes sense", () => {
  // "Lead" is dropped because only the exact key makes a lead, and 31 characters are one too many.
  // The computed "__proto__" makes an own entry, where a plain key would set the prototype.
  const roles = {
    "@ann:s": "lead",
    "@b:s": "Build",
    "@c:s": "Lead",
    "@d:s": "Release  notes",
    "@e:s": "constructor",
    "@f:s": "x".repeat(31),
    "@g:s": ["qa"],
    "no-at:s": "qa",
    "@no-colon": "qa",
    ["__proto__"]: "qa",
  };
  const team = parseTeamState({
    ...CONTENT,
    name: "n".repeat(100),
    goal: "g".repeat(600),
    roles,
    setup: "PENDING",
    x: 1,
  });
  expect(team).toEqual({
    ...CONTENT,
    name: "n".repeat(80),
    goal: "g".repeat(500),
    roles: { "@ann:s": "lead", "@b:s": "build", "@d:s": "Release notes", "@e:s": "constructor" },
  });
});

test.each([
  ["qa", "qa"],
  [" qa ", "qa"],
  ["开发", "build"],
  ["组长", undefined],
  [" lead", undefined],
  ["  ", undefined],
  ["r".repeat(30), "r".repeat(30)],
])("the role %o is kept as %o", (text, role) => {
  expect(normalizeTeamRole(text)).toBe(role);
});

test("a role is described by what it does, alone or with its partner", () => {
  expect(describeTeamRole("build")).toContain("hands it to QA");
  expect(describeTeamRole("build", ["build"])).toContain("says when it's ready");
  expect(roleDescription("qa", ["lead", "qa"])).toBe(
    "Reviews and tests the team's work, and says what passed or failed.",
  );
  // Roles are compared with a list, not looked up in an object, so the name of an inherited
  // property stays an ordinary role.
  expect(roleLabel("constructor")).toBe("constructor");
  expect(roleDescription("constructor", [])).toBe("Does the constructor work, and says when it's done.");
});

test("a finished set-up counts at once, until the server has had its time", () => {
  const pending: TeamRecord = { ...CONTENT, version: 1, shape: "build-qa", rules: 1, setup: "pending" };
  const setupAt = (now: number, roomId = "!team") => withoutSetupIfDone(roomId, pending, now).setup;
  const heard = vi.fn();
  const stop = onOwnTeamChange(heard);
  markTeamSetupDone("!team", 1000);
  stop();
  markTeamSetupDone("!other", 1000);
  expect(heard).toHaveBeenCalledOnce();
  // The mark was made at 1000 and holds for less than 600,000 ms: at 600,999 its age is 599,999,
  // at 601,000 it has run out.
  expect([setupAt(600_999), setupAt(601_000), setupAt(2000, "!third")]).toEqual([undefined, "pending", "pending"]);
});

/*
 * Checks the first username made from awkward names, and that the first thirty differ and could
 * all belong to agents.
 */
import { expect, it } from "vitest";
import { userIdOf } from "../../homeserver/synapseConfig.ts";
import { isAgentId, usernamesFor } from "./usernames.ts";

it.each([
  ["Release Helper", /^release-helper$/],
  ["  --Zoë's; $(rm -rf ~) ", /^zoe-s-rm-rf$/],
  ["Ｗyndlark System", /^agent-wyndlark-system$/],
  ["007", /^agent-007$/],
  ["小助手 🤖", /^agent-[a-z0-9]{10}$/],
  [`${"a".repeat(39)} ${"b".repeat(40)}`, /^a{39}$/],
])("makes usernames of %j", (name, first) => {
  const all = usernamesFor(name, "@ann:localhost");
  // Thirty reach past the numbered ones: a stem gives itself, then 2 to 9, then 21 hashed ones.
  const usernames = Array.from({ length: 30 }, () => all.next().value);
  expect(usernames[0]).toMatch(first);
  expect(new Set(usernames).size).toBe(30);
  expect(usernames.filter((username) => !isAgentId(userIdOf(username)))).toEqual([]);
});

import { expect, test } from "vitest";
import { displayNameOrShortId, isGeneratedUserId } from "../people/shortUserId.ts";
import { guessIdentity } from "./guessIdentity.ts";

test.each([
  ["@my_agent:x", undefined, "agent"],
  ["@o3-mini:x", undefined, "agent"],
  ["@x-GPT4:x", undefined, "agent"],
  ["@build-dev001:x", undefined, "agent"],
  ["@alice:x", "Alice Bot", "agent"],
  ["@agent7:x", undefined, "human"],
  ["@robot:x", "Claudette", "human"],
  ["@ann:bot.example", undefined, "human"],
  ["@ann:bot.example", "@ann:bot.example", "human"],
])("%s called %s is taken for: %s", (userId, name, kind) => {
  expect(guessIdentity(userId, name).kind).toBe(kind);
});

test("only people of other servers are written with their server", () => {
  expect(displayNameOrShortId("@bob:localhost", "@bob:localhost")).toBe("@bob");
  expect(displayNameOrShortId("", "@bob:elsewhere")).toBe("@bob:elsewhere");
  expect(["@u-a1b2c3d4e5:x", "@u-a1b2c3d4e:x", "@agent-A1b2c3d4e5:x"].map(isGeneratedUserId)).toEqual([
    true,
    false,
    false,
  ]);
});

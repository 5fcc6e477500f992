/*
 * Checks who is offered for a mention and in what order, and which text before the caret counts as
 * asking for somebody.
 */
import { expect, test } from "vitest";
import { filterMentionCandidates, findMentionQuery, listMentionCandidates } from "./mentionCandidates.ts";

const member = (id: string, name: string, membership = "join") => ({
  userId: `@${id}:x`,
  name,
  membership,
  getMxcAvatarUrl: () => undefined,
});

/**
 * Four remain, sorted without regard to case or accent: Anton has the user's own ID, and Hans has
 * left.
 */
const CANDIDATES = listMentionCandidates(
  [
    member("d", "Dan"),
    member("me", "Anton"),
    member("e", "Émile", "invite"),
    member("g", "Hans", "leave"),
    member("jan", "Bo"),
    member("z", "ann"),
  ],
  "@me:x",
);

test.each([
  ["", true, "all ann Bo Dan Émile"],
  ["AN", true, "ann Dan Bo"],
  ["al", true, "all"],
  ["al", false, ""],
])("%j, with the room offered %s, finds: %s", (typed, offerAll, names) => {
  const found = filterMentionCandidates(CANDIDATES, typed, offerAll);
  expect(found.map(({ displayName }) => displayName).join(" ")).toBe(names);
});

test.each([
  ["hi @an", "an"],
  ["你好@an", "an"],
  ["(@an", "an"],
  ["@ann @", ""],
  ["hi @an now", undefined],
  ["joe@local", undefined],
  ["josé@local", undefined],
  ["joe.2@local", undefined],
  ["joe+@local", undefined],
])("%j asks for a person by %j", (text, typed) => {
  expect(findMentionQuery(text, text.length)?.typed).toBe(typed);
});

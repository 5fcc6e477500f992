/*
 * Pins the text that agents get about their team: word for word for the one who builds, in parts
 * for the others. A team with four roles serves the first cases, and a copy with a single member
 * shows what changes when goal, lead and partner are missing.
 */
import { expect, test } from "vitest";
import type { TeamRecord } from "../../model/teams/teamRecord.ts";
import { agentTeamBrief, teamRuleLines } from "./ruleTexts.ts";

const nameOf = (userId: string) => userId.slice(1, -2).toUpperCase();

test("every agent is told its part", () => {
  const roles = { "@ann:s": "lead", "@b:s": "build", "@q:s": "qa", "@w:s": "Writer" };
  const team: TeamRecord = { version: 1, name: "Recipe app", goal: "Ship it", shape: "build-qa", rules: 1, roles };

  expect(agentTeamBrief(team, "@b:s", nameOf)).toBe(`You are Build in the team "Recipe app".
Goal: Ship it
Team: ANN (Lead), Q (QA), W (Writer).

Your role
Take each task, make the change, and mention Q in the topic when it's ready to review.

Team rules
1. The main chat is for the whole team: start something new there, or share what everyone should know.
2. Reply in threads, so a discussion stays together.
3. Tracked work is a topic: a thread with a title and a status (Working, Done). Reuse the topic that fits before starting one, keep progress there and its status up to date.
4. Mention who's next and what you need: Q to review, ANN to decide.
5. Set Needs you only for what ANN must decide, and say what you need.`);
  expect(agentTeamBrief(team, "@w:s", nameOf)).toContain(
    "Do the Writer work in each task given to you, and mention ANN",
  );
  expect(agentTeamBrief(team, "@ann:s", nameOf)).toBeUndefined();
  expect(agentTeamBrief(team, "@stranger:s", nameOf)).toBeUndefined();

  // Without a lead the fourth rule says "the lead", and without anybody who builds it names no
  // partner.
  const alone = { ...team, goal: "", roles: { "@q:s": "qa" } };
  expect(teamRuleLines(alone, "@q:s", nameOf)[3]).toBe("Mention who's next and what you need: the lead to decide.");
  // The Goal and Team lines must be gone with their content, and the role text falls back on the
  // label Build.
  expect(agentTeamBrief(alone, "@q:s", nameOf)).toMatch(
    /^You are QA in the team "Recipe app".\n\nYour role\n.* what Build hands/,
  );
});

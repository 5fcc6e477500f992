/*
 * Turns a team record into the text that one member reads: an instruction for the role and five
 * rules, put together in a brief. Both parts look up the other members by role and use a general
 * word where nobody holds it. Nothing is stored here, and the caller passes in how a user ID
 * becomes a name, so the same code serves the page and the agents.
 */
import { findTeamMemberByRole, type TeamRecord } from "../../model/teams/teamRecord.ts";
import { TEAM_ROLE_DESCRIPTIONS, teamRoleLabel } from "../../model/teams/teamRoles.ts";

/*
 * What agents get to read about their team. English in every language of the app, as agents' instructions are; users are
 * shown the same words.
 */

type Team = Pick<TeamRecord, "name" | "goal" | "roles">;
type NameOf = (userId: string) => string;

/** The rules that every team follows, as one member gets them. */
export function teamRuleLines(team: Team, memberId: string, nameOf: NameOf): string[] {
  const lead = leadName(team, nameOf);
  // The lines carry no numbers, which the callers add. The fourth ends with the lead for
  // everybody; for a builder with Q as tester and ANN as lead it asks for "Q to review, ANN to
  // decide".
  return [
    "The main chat is for the whole team: start something new there, or share what everyone should know.",
    "Reply in threads, so a discussion stays together.",
    "Tracked work is a topic: a thread with a title and a status (Working, Done). Reuse the topic that fits before starting one, keep progress there and its status up to date.",
    `Mention who's next and what you need: ${[...partnerRequest(team, memberId, nameOf), `${lead} to decide`].join(", ")}.`,
    `Set Needs you only for what ${lead} must decide, and say what you need.`,
  ];
}

/**
 * Those who build and those who test are each other's partners. Any other role has none, and
 * neither has a member whose partner role nobody holds; the list is then empty, so the caller can
 * spread it without a check.
 */
function partnerRequest(team: Team, memberId: string, nameOf: NameOf): string[] {
  const role = team.roles[memberId];
  const partner = role === "build" ? "qa" : role === "qa" ? "build" : undefined;
  const partnerId = partner && findTeamMemberByRole(team, partner);
  // The verb goes with the partner's role, not the member's: a tester is told who is "to fix".
  return partnerId ? [`${nameOf(partnerId)} to ${partner === "qa" ? "review" : "fix"}`] : [];
}

/** What one member does. */
function agentRoleInstruction(team: Team, memberId: string, nameOf: NameOf): string {
  // Unlike partnerRequest, this can't leave the partner out, as the sentence needs somebody to
  // name. Without a tester, the builder reads "mention QA".
  const nameOfRole = (role: "build" | "qa") => {
    const holder = findTeamMemberByRole(team, role);
    return holder ? nameOf(holder) : teamRoleLabel(role);
  };
  // A member without a role is treated as a lead. agentTeamBrief returns before this for both, so
  // its text doesn't come from here in either case.
  const role = team.roles[memberId] ?? "lead";
  if (role === "lead") return TEAM_ROLE_DESCRIPTIONS.lead;
  if (role === "build")
    return `Take each task, make the change, and mention ${nameOfRole("qa")} in the topic when it's ready to review.`;
  if (role === "qa")
    return `Review and test what ${nameOfRole("build")} hands over, say what passed or failed, and set the topic Done once it passes.`;
  // Any other role, such as "Writer", goes into the sentence just as the record has it.
  return `Do the ${role} work in each task given to you, and mention ${leadName(team, nameOf)} in the topic when your part is done.`;
}

/** All that an agent is told about its team. Nothing for the lead and for people outside it. */
export function agentTeamBrief(team: Team, memberId: string, nameOf: NameOf): string | undefined {
  const role = team.roles[memberId];
  // Covers an ID that isn't in the team, whose role is undefined, as well as the lead.
  if (!role || role === "lead") return undefined;
  const others = Object.entries(team.roles).filter(([userId]) => userId !== memberId);
  const names = others.map(([userId, other]) => `${nameOf(userId)} (${teamRoleLabel(other)})`);
  // The empty strings make the blank lines between the parts. A missing goal or a team without
  // others adds no element at all, so no gap is left where the line would be.
  return [
    `You are ${teamRoleLabel(role)} in the team "${team.name}".`,
    ...(team.goal ? [`Goal: ${team.goal}`] : []),
    ...(names.length > 0 ? [`Team: ${names.join(", ")}.`] : []),
    "",
    "Your role",
    agentRoleInstruction(team, memberId, nameOf),
    "",
    "Team rules",
    ...teamRuleLines(team, memberId, nameOf).map((rule, index) => `${index + 1}. ${rule}`),
  ].join("\n");
}

function leadName(team: Team, nameOf: NameOf): string {
  const lead = findTeamMemberByRole(team, "lead");
  return lead ? nameOf(lead) : "the lead";
}

import { USER_ID } from "../../app/links/links.ts";
import { cutText } from "../../app/values/cutText.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { isTooLong } from "../../app/values/isTooLong.ts";
import { normalizeTeamRole } from "./teamRoles.ts";

/** The state event that makes a room a team's. */
export const TEAM_EVENT_TYPE = "com.wyndlark.team";

export const TEAM_NAME_MAX_CHARS = 80;
export const TEAM_GOAL_MAX_CHARS = 500;

/** Whether a team can have this name and this goal. */
export const canNameTeam = (name: string, goal: string): boolean =>
  Boolean(name.trim() && goal.trim()) && !isTooLong(name, TEAM_NAME_MAX_CHARS) && !isTooLong(goal, TEAM_GOAL_MAX_CHARS);

export interface TeamRecord {
  version: 1;
  name: string;
  /** May be empty. */
  goal: string;
  shape: "build-qa";
  /** User ID → "lead", "build", "qa" or a role of the user's own. The lead comes first, then the members in their order. */
  roles: Record<string, string>;
  /** Which built-in rules the team follows. */
  rules: 1;
  /** While its agents are being connected. */
  setup?: "pending";
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface StateEvents {
    [TEAM_EVENT_TYPE]: TeamRecord;
  }
}

/** A team's record. Any admin of the room may have written it: roles that make no sense are passed over. */
export function parseTeamState(content: unknown): TeamRecord | undefined {
  if (!isRecord(content)) return undefined;
  const { version, name, goal, shape, roles, rules, setup } = content;
  if (version !== 1 || shape !== "build-qa" || rules !== 1) return undefined;
  if (typeof name !== "string" || !name.trim() || typeof goal !== "string" || !isRecord(roles)) return undefined;
  return {
    version: 1,
    name: cutText(name.trim(), TEAM_NAME_MAX_CHARS),
    goal: cutText(goal.trim(), TEAM_GOAL_MAX_CHARS),
    shape: "build-qa",
    roles: readRoles(roles),
    rules: 1,
    ...(setup === "pending" && { setup }),
  };
}

function readRoles(roles: Record<string, unknown>): Record<string, string> {
  const known: Record<string, string> = {};
  for (const [userId, value] of Object.entries(roles)) {
    const role = normalizeTeamRole(value);
    if (role && USER_ID.test(userId)) known[userId] = role;
  }
  return known;
}

/** The first, where several hold the role. */
export function findTeamMemberByRole(team: Pick<TeamRecord, "roles">, role: string): string | undefined {
  return Object.keys(team.roles).find((userId) => team.roles[userId] === role);
}

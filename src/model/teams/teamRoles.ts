import { translate } from "../../text/translate.ts";

/** The roles that every team knows. Any other text is a role of the user's own. */
export const TEAM_ROLES = ["lead", "build", "qa"] as const;
type BuiltInRole = (typeof TEAM_ROLES)[number];

export const TEAM_ROLE_MAX_CHARS = 30;

/** For texts that agents read, which are English for everyone. */
const TEAM_ROLE_LABELS: Readonly<Record<BuiltInRole, string>> = { lead: "Lead", build: "Build", qa: "QA" };
const TEAM_ROLE_CHINESE_LABELS: Readonly<Record<BuiltInRole, string>> = { lead: "组长", build: "开发", qa: "测试" };

export const TEAM_ROLE_DESCRIPTIONS: Readonly<Record<BuiltInRole, string>> = {
  lead: "Sets the work, answers when the team needs you, and decides what ships.",
  build: "Takes each task, makes the change, and hands it to QA when it's ready.",
  qa: "Reviews and tests what Build hands over, and says what passed or failed.",
};
const TEAM_ROLE_ALONE_DESCRIPTIONS = {
  build: "Takes each task, makes the change, and says when it's ready.",
  qa: "Reviews and tests the team's work, and says what passed or failed.",
} as const;

export function isBuiltInRole(role: string): role is BuiltInRole {
  return TEAM_ROLES.some((known) => known === role);
}

/** The lead, who builds, who tests, then everybody else. */
export function teamRoleIndex(role: string): number {
  const index = TEAM_ROLES.findIndex((known) => known === role);
  return index < 0 ? TEAM_ROLES.length : index;
}

/**
 * A role as a record holds it. A built-in role may be written as people write it, in either language; but only the exact
 * key makes a lead, and no role of the user's own looks like one.
 */
export function normalizeTeamRole(value: unknown): string | undefined {
  if (typeof value !== "string") return undefined;
  if (isBuiltInRole(value)) return value;
  const text = value.replace(/\s+/g, " ").trim();
  if (!text || text.length > TEAM_ROLE_MAX_CHARS) return undefined;
  const named = TEAM_ROLES.find(
    (role) => TEAM_ROLE_LABELS[role].toLowerCase() === text.toLowerCase() || TEAM_ROLE_CHINESE_LABELS[role] === text,
  );
  if (named === "lead") return undefined;
  return named ?? text;
}

/** A role's name in English. */
export function teamRoleLabel(role: string): string {
  return isBuiltInRole(role) ? TEAM_ROLE_LABELS[role] : role;
}

/** A role's name in the app's language. */
export function roleLabel(role: string): string {
  return isBuiltInRole(role) ? translate(`agents.roleNames.${role}`) : role;
}

/** What a role does, in English. With the roles of all members, it names no partner that the team lacks. */
export function describeTeamRole(role: string, roles?: readonly string[]): string {
  if (!isBuiltInRole(role)) return `Does the ${role} work, and says when it's done.`;
  return worksAlone(role, roles) ? TEAM_ROLE_ALONE_DESCRIPTIONS[role] : TEAM_ROLE_DESCRIPTIONS[role];
}

/** What a role does, in the app's language. */
export function roleDescription(role: string, roles?: readonly string[]): string {
  if (!isBuiltInRole(role)) return translate("agents.roleDoes.own", { role });
  return translate(worksAlone(role, roles) ? `agents.roleDoes.${role}Alone` : `agents.roleDoes.${role}`);
}

function worksAlone(role: BuiltInRole, roles: readonly string[] | undefined): role is "build" | "qa" {
  if (role === "lead" || !roles) return false;
  return !roles.includes(role === "build" ? "qa" : "build");
}

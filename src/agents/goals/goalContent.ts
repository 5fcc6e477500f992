import { isRecord } from "../../app/values/isRecord.ts";

/** Each marks a reply that changes the goal whose thread it stands in. */
export const GOAL_UPDATE_KEYS = [
  "com.wyndlark.goal.keeper",
  "com.wyndlark.goal.brief",
  "com.wyndlark.goal.status",
  "com.wyndlark.goal.saved",
  "com.wyndlark.goal.unsaved",
  "com.wyndlark.goal.notes",
  "com.wyndlark.goal.description",
] as const;

/** Such changes stay silent: they are no preview, count as nothing unread and move no chat up the list. */
export function isGoalUpdateContent(content: Readonly<Record<string, unknown>>): boolean {
  return GOAL_UPDATE_KEYS.some((key) => isRecord(content[key]));
}

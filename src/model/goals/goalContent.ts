import { isRecord } from "../../app/values/isRecord.ts";
import { keepDroppedKeys } from "../../app/values/keepDroppedKeys.ts";

type Content = Readonly<Record<string, unknown>>;

/** Marks the message that a goal begins with, the root of its thread. */
export const GOAL_CONTENT_KEY = "com.wyndlark.goal";
export const GOAL_KEEPER_CONTENT_KEY = "com.wyndlark.goal.keeper";
export const GOAL_BRIEF_CONTENT_KEY = "com.wyndlark.goal.brief";
export const GOAL_STATUS_CONTENT_KEY = "com.wyndlark.goal.status";
export const GOAL_SAVED_CONTENT_KEY = "com.wyndlark.goal.saved";
export const GOAL_UNSAVED_CONTENT_KEY = "com.wyndlark.goal.unsaved";
export const GOAL_NOTES_CONTENT_KEY = "com.wyndlark.goal.notes";
export const GOAL_DESCRIPTION_CONTENT_KEY = "com.wyndlark.goal.description";

/** Each marks a reply that changes the goal whose thread it stands in. */
export const GOAL_UPDATE_KEYS = [
  GOAL_KEEPER_CONTENT_KEY,
  GOAL_BRIEF_CONTENT_KEY,
  GOAL_STATUS_CONTENT_KEY,
  GOAL_SAVED_CONTENT_KEY,
  GOAL_UNSAVED_CONTENT_KEY,
  GOAL_NOTES_CONTENT_KEY,
  GOAL_DESCRIPTION_CONTENT_KEY,
] as const;

/** In the order in which lists and choices show them. */
export const GOAL_STATUSES = ["working", "done", "dropped"] as const;
export type GoalStatus = (typeof GOAL_STATUSES)[number];

export function isGoalStatus(value: unknown): value is GoalStatus {
  return GOAL_STATUSES.some((status) => status === value);
}

export function isGoalRootContent(content: Content): boolean {
  return isRecord(content[GOAL_CONTENT_KEY]);
}

/** Such changes stay silent: they are no preview, count as nothing unread and move no chat up the list. */
export function isGoalUpdateContent(content: Content): boolean {
  return GOAL_UPDATE_KEYS.some((key) => isRecord(content[key]));
}

/** An edit that rewrote the words of a goal's message without its marks leaves it what it was. */
export function keepGoalKeys(content: Content, firstContent?: Content): Content {
  return keepDroppedKeys([GOAL_CONTENT_KEY, ...GOAL_UPDATE_KEYS], content, firstContent);
}

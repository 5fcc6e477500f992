import { clipText } from "../../app/values/cutText.ts";

export { clampTopicText as clipGoalLine } from "../topics/topicContent.ts";

export const GOAL_TITLE_MAX_CHARS = 120;
export const GOAL_DESCRIPTION_MAX_CHARS = 2000;
export const GOAL_BRIEF_MAX_CHARS = 4000;
export const GOAL_NOTES_MAX_CHARS = 20_000;
export const GOAL_STATUS_NOTE_MAX_CHARS = 200;

/** No longer than allowed, with its lines as they were written; nothing for what is blank or no text at all. */
export function clipGoalText(value: unknown, maxChars: number): string | undefined {
  if (typeof value !== "string") return undefined;
  const text = value.replaceAll("\r\n", "\n").trim();
  if (!text) return undefined;
  return clipText(text, maxChars);
}

/*
 * Makes the content of a room's rules event and squeezes rules text into a single line.
 */
import { cutText } from "../../app/values/cutText.ts";
import type { ROOM_RULES_EVENT_TYPE } from "../messages/systemLineTypes.ts";

export const ROOM_RULES_MAX_CHARS = 4000;

interface RoomRulesContent {
  version: 1;
  /** Empty for no rules. */
  text: string;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface StateEvents {
    [ROOM_RULES_EVENT_TYPE]: RoomRulesContent;
  }
}

export function makeRoomRulesContent(text: string): RoomRulesContent {
  // Trimmed before the cut, so outer blanks don't count towards the limit.
  return { version: 1, text: cutText(text.trim(), ROOM_RULES_MAX_CHARS) };
}

/**
 * Blank lines drop out: "a\n\n b" becomes "a · b".
 */
export function rulesOnOneLine(rules: string): string {
  return rules
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean)
    .join(" · ");
}

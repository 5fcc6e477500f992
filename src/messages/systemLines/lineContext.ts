import { removeDirectionOverrideChars } from "matrix-js-sdk/lib/utils.js";
import { clipName } from "../../model/people/clipName.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";

/** What a system line depends on besides its event. */
export interface LineContext {
  myUserId: string;
  isDirect: boolean;
  isSelf: boolean;
  /** Of joined members. */
  memberCount?: number;
  /** Nothing for somebody without a display name. */
  nameOf(userId: string): string | undefined;
}

/** A line that takes in the lines of its kind that follow it on the same day. */
export interface GroupedLine {
  kind: string;
  /** Names, or the IDs of pinned messages. */
  who: readonly string[];
  render(all: readonly string[]): string;
}

export type Line = string | GroupedLine;

export function nameInLine(userId: string, { myUserId, nameOf }: LineContext, nameInEvent?: string): string {
  if (userId === myUserId) return translate("widgets.system.you");
  // A name straight from an event could turn the rest of the line round.
  return clipName(displayNameOrLocalpart(userId, nameOf(userId) || removeDirectionOverrideChars(nameInEvent ?? "")));
}

/** A field of a state event, if it is a text that says something. */
export function textIn(content: Readonly<Record<string, unknown>> | undefined, key: string): string | undefined {
  const value = content?.[key];
  return typeof value === "string" && value.trim() ? value : undefined;
}

import { cutText } from "../../app/values/cutText.ts";

const NAME_MAX_CHARS = 120;
/** They would turn around the sentence that the name stands in. */
const DIRECTION_CONTROLS = /[\u202A-\u202E\u2066-\u2069]/g;

export interface ContactEntry {
  userId: string;
  /** The user ID for somebody without a name. */
  displayName: string;
  avatarUrl?: string;
}

/** People write their own names and pictures, and may write anything. */
export function readContactEntry(userId: string, name: unknown, avatarUrl: unknown): ContactEntry {
  const text = typeof name === "string" ? name.replace(DIRECTION_CONTROLS, "").trim() : "";
  return {
    userId,
    displayName: cutText(text, NAME_MAX_CHARS) || userId,
    avatarUrl: typeof avatarUrl === "string" && avatarUrl.startsWith("mxc://") ? avatarUrl : undefined,
  };
}

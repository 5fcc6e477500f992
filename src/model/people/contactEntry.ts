import { cutText } from "../../app/values/cutText.ts";
import { withoutDirectionControls } from "../../app/values/withoutDirectionControls.ts";

const NAME_MAX_CHARS = 120;

export interface ContactEntry {
  userId: string;
  /** The user ID for somebody without a name. */
  displayName: string;
  avatarUrl?: string;
}

/** People write their own names and pictures, and may write anything. */
export function readContactEntry(userId: string, name: unknown, avatarUrl: unknown): ContactEntry {
  const text = typeof name === "string" ? withoutDirectionControls(name).trim() : "";
  return {
    userId,
    displayName: cutText(text, NAME_MAX_CHARS) || userId,
    avatarUrl: typeof avatarUrl === "string" && avatarUrl.startsWith("mxc://") ? avatarUrl : undefined,
  };
}

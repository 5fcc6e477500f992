import type { MentionRef } from "../../../model/unsent/drafts.ts";

export const mentionEnd = ({ position, displayName }: MentionRef): number => position + 1 + displayName.length;

/** The mentions after a part of the text was replaced by one of another length. Those that it touched are text now. */
export function mentionsAround(mentions: MentionRef[], start: number, end: number, shift: number): MentionRef[] {
  return mentions.flatMap((mention) => {
    if (mentionEnd(mention) <= start) return [mention];
    return mention.position >= end ? [{ ...mention, position: mention.position + shift }] : [];
  });
}

/** The mentions after the user changed the text. Where letters repeat, the caret tells which of them is new. */
export function shiftMentions(mentions: MentionRef[], before: string, after: string, caret: number): MentionRef[] {
  if (mentions.length === 0) return mentions;
  const maxSuffix = Math.min(before.length, after.length - caret);
  let suffix = 0;
  while (suffix < maxSuffix && before.at(-1 - suffix) === after.at(-1 - suffix)) suffix += 1;
  const maxPrefix = Math.min(before.length, after.length) - suffix;
  let prefix = 0;
  while (prefix < maxPrefix && before[prefix] === after[prefix]) prefix += 1;
  return mentionsAround(mentions, prefix, before.length - suffix, after.length - before.length);
}

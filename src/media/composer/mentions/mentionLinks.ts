import { decodeHtmlEntities, escapeHtml } from "../../../app/markup/escapeHtml.ts";
import type { MentionRef } from "../../../model/unsent/drafts.ts";
import type { MentionCandidate } from "./mentionCandidates.ts";
import { mentionEnd } from "./shiftMentions.ts";

const MENTION_LINK = /<a href="https:\/\/matrix\.to\/#\/(@[^"]+)">@([^<]+)<\/a>/g;

export function mentionLink({ userId, displayName }: MentionRef): string {
  return `<a href="https://matrix.to/#/${escapeHtml(userId)}">@${escapeHtml(displayName)}</a>`;
}

/**
 * The mentions of a sent message. Its HTML tells who they are; where they stand, only the text can tell. In the label of
 * another link a mention is no more than a name: `people` are those whom the message mentions.
 */
export function readMentionsBack(text: string, html: string, people: readonly MentionCandidate[] = []): MentionRef[] {
  const mentions: MentionRef[] = [];
  let from = 0;
  for (const [, userId = "", name = ""] of html.matchAll(MENTION_LINK)) {
    const displayName = decodeHtmlEntities(name);
    const position = findName(text, `@${displayName}`, from);
    if (position < 0) continue;
    const mention = { userId: decodeHtmlEntities(userId), displayName, position };
    mentions.push(mention);
    from = mentionEnd(mention);
  }
  for (const { userId, displayName } of people) {
    const position = findName(text, `@${displayName}`, 0);
    const isTaken = mentions.some((one) => one.userId === userId || one.position === position);
    if (position >= 0 && !isTaken) mentions.push({ userId, displayName, position });
  }
  return mentions;
}

/** Rather where the name stands by itself: "@Ann" is also the beginning of "@Anna". */
function findName(text: string, name: string, from: number): number {
  const first = text.indexOf(name, from);
  for (let at = first; at >= 0; at = text.indexOf(name, at + 1)) {
    if (!/[\p{L}\p{N}]/u.test(text.charAt(at + name.length))) return at;
  }
  return first;
}

import { escapeHtml } from "../../../app/markup/escapeHtml.ts";
import type { MentionRef } from "../../../model/unsent/drafts.ts";
import { mentionLink } from "./mentionLinks.ts";
import { mentionEnd } from "./shiftMentions.ts";

interface MarkedText {
  /** With a word of its own in place of each mention, which no renderer changes. */
  marked: string;
  /** Puts the mentions into what a renderer has made of that. */
  withLinks(html: string): string;
}

/** For a text that is rendered in one piece: a link in it would end the list or the bold words around it. */
export function markMentions(text: string, mentions: readonly MentionRef[]): MarkedText {
  let word = "mention";
  while (text.includes(word)) word += "s";
  let marked = "";
  let cursor = 0;
  for (const [index, mention] of mentions.entries()) {
    marked += `${text.slice(cursor, mention.position)}@${word}${index}x`;
    cursor = mentionEnd(mention);
  }
  marked += text.slice(cursor);

  const mark = new RegExp(`@${word}(\\d+)x`, "g");
  const put = (html: string, write: (mention: MentionRef) => string) =>
    html.replace(mark, (found, index) => {
      const mention = mentions[Number(index)];
      return mention ? write(mention) : found;
    });
  return {
    marked,
    withLinks: (html) =>
      html
        .split(LINK_OR_TAG)
        .map((part, place) => put(part, place % 2 === 0 ? mentionLink : mentionName))
        .join(""),
  };
}

/** There is no room in it for another link. */
const LINK_OR_TAG = /(<a\b.*?<\/a>|<[^>]*>)/s;

const mentionName = ({ displayName }: MentionRef): string => escapeHtml(`@${displayName}`);

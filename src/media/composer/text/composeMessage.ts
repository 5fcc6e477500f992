import { mentionsEveryone } from "../../../model/messages/mentions/mentionsEveryone.ts";
import type { ComposedMessage } from "../../../model/unsent/composed.ts";
import type { DraftRecord, MentionRef } from "../../../model/unsent/drafts.ts";
import { escapeComposerHtml, looksLikeMarkdown, renderComposerMarkdown } from "../format/composerMarkdown.ts";
import { mentionLink } from "../mentions/mentionLinks.ts";
import { mentionEnd } from "../mentions/shiftMentions.ts";

/** The message for what stands in the box. It has HTML only where a mention or Markdown needs that. */
export function composeMessage({ text, mentions }: DraftRecord, markdownMode: boolean): ComposedMessage {
  const message: ComposedMessage = { body: text };
  const people = mentions.toSorted((one, other) => one.position - other.position);
  if (people.length > 0 || (markdownMode && looksLikeMarkdown(text))) {
    message.format = "org.matrix.custom.html";
    message.formatted_body =
      people.length > 0 ? htmlWithMentions(text, people, markdownMode) : renderComposerMarkdown(text);
  }
  // Read as Markdown in every mode: whoever quotes "@all", or sets it as code, doesn't mean everybody.
  const everyone = /@(?:all|room)/i.test(text) && mentionsEveryone(renderComposerMarkdown(text), true);
  if (people.length > 0 || everyone) {
    message["m.mentions"] = { user_ids: people.map(({ userId }) => userId), ...(everyone && { room: true }) };
  }
  return message;
}

function htmlWithMentions(text: string, mentions: MentionRef[], markdownMode: boolean): string {
  let html = "";
  let cursor = 0;
  for (const mention of mentions) {
    html += stretchAsHtml(text.slice(cursor, mention.position), markdownMode) + mentionLink(mention);
    cursor = mentionEnd(mention);
  }
  return html + stretchAsHtml(text.slice(cursor), markdownMode);
}

/** Markdown drops the white space around a text, which here is what parts it from a mention. */
function stretchAsHtml(stretch: string, markdownMode: boolean): string {
  if (!markdownMode || !looksLikeMarkdown(stretch)) return escapeComposerHtml(stretch);
  const before = stretch.slice(0, stretch.length - stretch.trimStart().length);
  const after = stretch.slice(stretch.trimEnd().length);
  return escapeComposerHtml(before) + renderComposerMarkdown(stretch.trim()) + escapeComposerHtml(after);
}

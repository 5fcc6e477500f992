import { mentionsEveryone } from "../../../model/messages/mentions/mentionsEveryone.ts";
import type { ComposedMessage } from "../../../model/unsent/composed.ts";
import type { DraftRecord, MentionRef } from "../../../model/unsent/drafts.ts";
import { escapeComposerHtml, renderComposerMarkdown } from "../format/composerMarkdown.ts";
import { markMentions } from "../mentions/markMentions.ts";

/** The message for what stands in the box. It has HTML only where a mention or Markdown needs that. */
export function composeMessage({ text, mentions, markdown = false }: DraftRecord): ComposedMessage {
  const message: ComposedMessage = { body: text };
  const people = mentions.toSorted((one, other) => one.position - other.position);
  const html = messageHtml(text, people, markdown);
  if (html !== undefined) Object.assign(message, { format: "org.matrix.custom.html", formatted_body: html });
  // Read as Markdown in every mode: whoever quotes "@all", or sets it as code, doesn't mean everybody.
  const everyone =
    /@(?:all|room)/i.test(text) && mentionsEveryone(renderComposerMarkdown(text) ?? escapeComposerHtml(text), true);
  if (people.length > 0 || everyone) {
    message["m.mentions"] = { user_ids: people.map(({ userId }) => userId), ...(everyone && { room: true }) };
  }
  return message;
}

function messageHtml(text: string, people: MentionRef[], markdown: boolean): string | undefined {
  const { marked, withLinks } = markMentions(text, people);
  const html = markdown ? renderComposerMarkdown(marked) : undefined;
  if (html !== undefined) return withLinks(html);
  return people.length > 0 ? withLinks(escapeComposerHtml(marked)) : undefined;
}

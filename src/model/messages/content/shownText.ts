import { outgoingMarkdown } from "../../../app/markup/outgoingMarkdown.ts";
import { useFromAgentMarks } from "../../agents/agentMarks.ts";
import { writesMarkdown } from "../../agents/guessIdentity.ts";
import { mentionsOfPlainHtml } from "../mentions/htmlMentions.ts";
import type { TimelineEvent } from "../timelineEvent.ts";
import { replyTargetOf } from "./eventContent.ts";
import { plainPreview } from "./getMessagePreviewText.ts";
import { leavesOutWords } from "./leavesOutWords.ts";
import { otherExcerptOfHtml, otherWordsOfHtml } from "./otherWordsOfHtml.ts";
import { bodyWithoutFallback, stripReplyHtml } from "./replyFallback.ts";
import { type ResolvedEdit, shownContentOf } from "./resolveEditedContent.ts";
import { wordsWithFile } from "./wordsWithFile.ts";

interface ShownText {
  text: string;
  /** As its sender wrote it: not sanitised. */
  html?: string;
  /** An agent wrote the text, and sent no HTML that says more. */
  isMarkdown: boolean;
}

/** What a message reads like: its newest words, without the quote that a reply carries for older clients. */
export function shownTextOf(row: TimelineEvent, shown: ResolvedEdit = shownContentOf(row)): ShownText {
  const text = bodyWithoutFallback(row.content, shown.body);
  const sent = shown.format === "org.matrix.custom.html" ? shown.formattedBody || undefined : undefined;
  const html = sent && replyTargetOf(row.content) ? stripReplyHtml(sent) : sent;
  // A file's name is no Markdown.
  const isName = Boolean(row.content.url ?? row.content.file) && !wordsWithFile(row.content, shown.body);
  const canBeMarkdown = text !== "" && !isName && writesMarkdown(row.sender);
  return { text, html, isMarkdown: canBeMarkdown && (html === undefined || saysNoMore(html, text)) };
}

const saysNoMore = (html: string, text: string): boolean =>
  mentionsOfPlainHtml(html, text) !== undefined || leavesOutWords(html, text);

/** For a view, which draws again when the writer turns out to be an agent. */
export function useShownText(row: TimelineEvent, shown: ResolvedEdit): ShownText {
  useFromAgentMarks(() => writesMarkdown(row.sender));
  return shownTextOf(row, shown);
}

/** What is read of a message whose HTML says something else than its text. */
export function otherWordsOf(row: TimelineEvent, read = otherWordsOfHtml): string | undefined {
  const { text, html, isMarkdown } = shownTextOf(row);
  const showsText = html === undefined || isMarkdown || mentionsOfPlainHtml(html, text) !== undefined;
  return showsText ? undefined : read(html, text);
}

/** For copies and quotes: no client takes their text for Markdown, so an agent's goes along as HTML. */
export function copiedTextOf(row: TimelineEvent): Pick<ShownText, "text" | "html"> {
  const { text, html, isMarkdown } = shownTextOf(row);
  return { text: otherWordsOf(row) ?? text, html: isMarkdown ? outgoingMarkdown(text) : html };
}

/** For where a message is named by its first words. */
export function excerptOf(row: TimelineEvent): string {
  const { text, isMarkdown } = shownTextOf(row);
  return isMarkdown ? plainPreview(text) : (otherWordsOf(row, otherExcerptOfHtml) ?? text);
}

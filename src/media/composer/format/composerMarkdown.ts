import { markdownToHtml } from "../../../app/markup/markdown.ts";
import { sanitizeOutgoingHtml } from "../../../app/markup/sanitize.ts";

const MARKDOWN_SIGNS = [
  // Doubled and tripled marks are among these.
  /([*_`]).+?\1/s,
  /~~.+?~~/s,
  /^[^\S\n]*(?:[>*+-]|\d+\.)\s/m,
  /\[.+?\]\(.+?\)/s,
];

/** Longer than for what others wrote: a busy moment must not send the text without its formatting. */
const OWN_TEXT_LIMIT_MS = 3000;

const BLOCK_TAG = /<(?:h[1-6]|ul|ol|pre|blockquote|hr|table)\b/;

const ESCAPES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  "\u00a0": "&nbsp;",
  "\n": "<br/>",
};

export const looksLikeMarkdown = (text: string): boolean => MARKDOWN_SIGNS.some((sign) => sign.test(text));

export const escapeComposerHtml = (text: string): string =>
  text.replace(/[&<>\u00a0\n]/g, (sign) => ESCAPES[sign] ?? sign);

/** The HTML that a text is sent with. A single paragraph goes without its tags. */
export function renderComposerMarkdown(text: string): string {
  try {
    const html = markdownToHtml(text, OWN_TEXT_LIMIT_MS).trim();
    const oneParagraph = html.startsWith("<p>") && html.indexOf("</p>") === html.length - "</p>".length;
    const inline = oneParagraph && !BLOCK_TAG.test(html);
    return sanitizeOutgoingHtml(inline ? html.slice("<p>".length, -"</p>".length) : html, text);
  } catch {
    // Not the error itself: a renderer may quote the text in it.
    console.warn("[MessageComposer] Failed to parse markdown of this length:", text.length);
    return escapeComposerHtml(text);
  }
}

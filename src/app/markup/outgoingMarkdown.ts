import { readMarkdown } from "./markdown.ts";
import { sanitizeOutgoingHtml } from "./sanitize.ts";

const BLOCK_TAG = /<(?:h[1-6]|ul|ol|pre|blockquote|hr|table)\b/;

/**
 * The HTML that goes out with a Markdown text. Nothing when the plain text says the same, or when the renderer can't cope
 * with it. A single paragraph goes without its tags.
 */
export function outgoingMarkdown(text: string, timeLimitMs?: number): string | undefined {
  try {
    const { html, isPlain } = readMarkdown(text, timeLimitMs);
    return isPlain ? undefined : sanitizeOutgoingHtml(withoutOnlyParagraph(html.trim()), text);
  } catch {
    // Not the error itself: a renderer may quote the text in it.
    console.warn("[outgoingMarkdown] Failed to render a text of this length:", text.length);
    return undefined;
  }
}

function withoutOnlyParagraph(html: string): string {
  const oneParagraph = html.startsWith("<p>") && html.indexOf("</p>") === html.length - "</p>".length;
  return oneParagraph && !BLOCK_TAG.test(html) ? html.slice("<p>".length, -"</p>".length) : html;
}

import { escapeHtml } from "./escapeHtml.ts";
import { markdownToHtml } from "./markdown.ts";
import { sanitizeMessageHtml } from "./sanitize.ts";

/** Markdown as markup that is safe to show. What the renderer can't cope with shows as it was written. */
export function renderMarkdownHtml(text: string): string {
  try {
    return sanitizeMessageHtml(markdownToHtml(text), text);
  } catch {
    return `<p>${escapeHtml(text).replaceAll("\n", "<br>")}</p>`;
  }
}

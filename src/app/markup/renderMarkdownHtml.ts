import { asWritten, boundedHtml } from "./boundedHtml.ts";
import { markdownToHtml } from "./markdown.ts";

/** Markdown as markup that is safe to show. What the renderer can't cope with shows as it was written. */
export function renderMarkdownHtml(text: string): string {
  try {
    return boundedHtml(markdownToHtml(text), text);
  } catch {
    return asWritten(text);
  }
}

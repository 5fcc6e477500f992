import { renderMarkdownHtml } from "./renderMarkdownHtml.ts";

/** A Markdown text without its marks, with its lines and the bullets of its lists. */
export function plainTextOfMarkdown(text: string): string {
  const html = renderMarkdownHtml(text)
    .replace(/<br *\/?>/g, "\n")
    .replaceAll("<li>", "<li>• ");
  const words = new DOMParser().parseFromString(html, "text/html").body.textContent;
  return words.replace(/[ \t]*\n\s*/g, "\n").trim();
}

import { startInFold } from "../values/startInFold.ts";
import { asWritten, type Beginning, boundedBeginning, boundedHtml } from "./boundedHtml.ts";
import { markdownToHtml } from "./markdown.ts";

/** Markdown as markup that is safe to show. What the renderer can't cope with shows as it was written. */
export const renderMarkdownHtml = (text: string): string => boundedHtml(toHtml(text), text);

/** Nearly every element takes two of them. */
const MARKS = /[*_`~]+|[[|]/g;
const FOLDED_MARKS = 600;

/** More of it than fits into a fold. */
export function renderMarkdownBeginning(text: string): Beginning {
  const lines = startInFold(text);
  const start = lines.slice(0, [...lines.matchAll(MARKS)][FOLDED_MARKS]?.index);
  const { html, goesOn } = boundedBeginning(toHtml(start, text), start);
  return { html, goesOn: goesOn || start !== text };
}

function toHtml(text: string, whole?: string): string {
  try {
    const html = markdownToHtml(text, whole);
    // Somebody may have asked for the name of a tag.
    return html || !text.trim() ? html : asWritten(text);
  } catch {
    return asWritten(text);
  }
}

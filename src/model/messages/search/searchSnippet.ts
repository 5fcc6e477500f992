import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";
import { escapeRegExp } from "../../../app/values/escapeRegExp.ts";
import { plainPreview, PREVIEW_SOURCE_CHARS } from "../content/getMessagePreviewText.ts";

const SNIPPET_LEAD_CHARS = 30;
/** Not worth cutting off. */
const SHORT_BEGINNING_CHARS = SNIPPET_LEAD_CHARS + 10;
/** How far before the match the snippet may begin, to begin with a whole word. */
const LONGEST_LEAD_CHARS = SNIPPET_LEAD_CHARS + 15;

/** The text of a hit, from shortly before its first match. */
export function searchSnippet(body: string, query: string): string {
  const wanted = new RegExp(escapeRegExp(query.trim()).replace(/\s+/g, "\\s+"), "iu");
  const words = wanted.test(body) ? body : markdownToPlainText(body);
  const skipped = Math.max(0, words.search(wanted) - PREVIEW_SOURCE_CHARS / 2);
  const text = plainPreview(words.slice(skipped)).replace(/\s+/g, " ").trim();
  const match = text.search(wanted);
  if (match <= SHORT_BEGINNING_CHARS) return skipped ? `…${text}` : text;
  const space = text.lastIndexOf(" ", match - SNIPPET_LEAD_CHARS);
  const start = space !== -1 && match - space < LONGEST_LEAD_CHARS ? space + 1 : match - SNIPPET_LEAD_CHARS;
  return `…${text.slice(start).replace(/^[\uDC00-\uDFFF]/, "")}`;
}

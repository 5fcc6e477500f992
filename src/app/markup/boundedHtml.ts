import { escapeHtml } from "./escapeHtml.ts";
import { sanitizeMessageHtml } from "./sanitize.ts";

/*
 * Harmless markup can still stop the page: one message has room for 15,000 list items, and a browser takes many
 * seconds over those. The limits lie far above what anybody writes to be read.
 */
const MAX_CHARS = 500_000;
const MAX_WEIGHT = 4000;
/** A picture is a request, and a code block gets a header and colours. Any other element weighs one. */
const WEIGHTS: Record<string, number> = { IMG: 40, PRE: 15 };
/** A table is laid out as a full grid, however few cells its rows bring. */
const GRID_PLACES_A_WEIGHT = 10;
/** Too short for any of this, and not worth a second reading. */
const LIGHT_CHARS = 500;

/** Sanitised markup that the page can draw without freezing, or else the text that it was made from. */
export function boundedHtml(html: string, sourceText: string): string {
  const safe = html.length <= MAX_CHARS ? sanitizeMessageHtml(html, sourceText) : undefined;
  return safe !== undefined && (safe.length < LIGHT_CHARS || weightOf(safe) <= MAX_WEIGHT)
    ? safe
    : asWritten(sourceText);
}

export function asWritten(text: string): string {
  return `<pre>${escapeHtml(text)}</pre>`;
}

/** As the browser reads it, which makes copies of formatting that is nested wrongly. */
function weightOf(html: string): number {
  const template = document.createElement("template");
  template.innerHTML = html;
  let weight = 0;
  for (const element of template.content.querySelectorAll("*")) {
    weight += WEIGHTS[element.tagName] ?? 1;
    if (element.tagName !== "TABLE") continue;
    const widths = [...element.querySelectorAll("tr")].map((row) => row.childElementCount);
    weight += (widths.length * Math.max(0, ...widths)) / GRID_PLACES_A_WEIGHT;
  }
  return weight;
}

import { cutText } from "../values/cutText.ts";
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
  return weigh(parse(html).content).reduce((sum, { weight }) => sum + weight, 0);
}

/*
 * A chat draws forty texts at once, and each element takes the browser a tenth of a millisecond. What a folded text hides
 * is therefore read and drawn when it is opened.
 */
const FOLDED_WEIGHT = 150;
const FOLDED_CHARS = 20_000;
const FOLDED_LINES = 500;

export interface Beginning {
  html: string;
  goesOn: boolean;
}

/** The first part of long or heavy markup, more than fits into a fold, and safe to show. Any other is drawn whole. */
export function boundedBeginning(html: string, sourceText: string): Beginning {
  const start = cutHtml(html);
  const safe = boundedHtml(start, sourceText);
  const beginning = beginningOf(safe);
  return { html: beginning, goesOn: start !== html || beginning !== safe };
}

/** Without parsing anything. Every element has two tags at most. */
function cutHtml(html: string): string {
  const lines = cutText(html, FOLDED_CHARS).split("\n", FOLDED_LINES).join("\n");
  return lines.split("<", FOLDED_WEIGHT * 4).join("<");
}

function beginningOf(html: string): string {
  if (html.length < LIGHT_CHARS) return html;
  // What was refused comes as its whole text.
  const start = cutHtml(html);
  const template = parse(start);
  let weight = 0;
  // Small pictures may fill a single line, which nobody would expect to be folded.
  const first = weigh(template.content).find(({ element, weight: own }) => {
    weight += element.tagName === "IMG" ? 1 : own;
    return weight > FOLDED_WEIGHT;
  });
  if (!first) return start === html ? html : template.innerHTML;
  for (let node: Node | null = first.element; node; node = node.parentNode) {
    while (node.nextSibling) node.parentNode?.removeChild(node.nextSibling);
  }
  first.element.remove();
  return template.innerHTML;
}

function parse(html: string): HTMLTemplateElement {
  const template = document.createElement("template");
  template.innerHTML = html;
  return template;
}

function weigh(root: DocumentFragment): { element: Element; weight: number }[] {
  const gridWeights = new Map<Element, number>();
  for (const table of root.querySelectorAll("table")) {
    const rows = [...table.querySelectorAll("tr")];
    const columns = Math.max(0, ...rows.map((row) => row.childElementCount));
    for (const row of rows) gridWeights.set(row, (gridWeights.get(row) ?? 0) + columns / GRID_PLACES_A_WEIGHT);
  }
  return [...root.querySelectorAll("*")].map((element) => ({
    element,
    weight: (WEIGHTS[element.tagName] ?? 1) + (gridWeights.get(element) ?? 0),
  }));
}

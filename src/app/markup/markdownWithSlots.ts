import { renderMarkdownHtml } from "./renderMarkdownHtml.ts";

export interface MarkdownInlineParts<Part> {
  /** With the global flag; applied to the Markdown source. */
  pattern: RegExp;
  /** Nothing leaves the match to Markdown. */
  render: (match: RegExpExecArray, index: number) => Part | undefined;
}

/** Sanitised Markdown with an empty `data-md-inline` element for each match that has a part of its own. */
export function markdownWithSlots<Part>(
  text: string,
  inline: MarkdownInlineParts<Part>,
): { html: string; parts: Part[] } {
  // Letters and digits only: renderer and sanitiser let it through, and no writer can guess it.
  const marker = `mdx${Math.random().toString(36).slice(2, 10)}${Date.now().toString(36)}`;
  const markers = new RegExp(`${marker}(\\d+)${marker}`, "g");
  const parts: Part[] = [];
  const written: string[] = [];
  let source = "";
  let at = 0;
  for (const match of text.matchAll(inline.pattern)) {
    const part = inline.render(match, parts.length);
    if (part === undefined || part === null) continue;
    source += `${text.slice(at, match.index)}${marker}${parts.length}${marker}`;
    at = match.index + match[0].length;
    parts.push(part);
    written.push(match[0]);
  }
  source += text.slice(at);

  // A match that is a link's target, or in angle brackets, never shows as text. It is left to Markdown after all. Only an
  // address can be a target, so it stays beside its marker here.
  const marked = source.replace(markers, (found, index: string) => (written[Number(index)] ?? "") + found);
  const shown = new Set(renderMarkdownHtml(marked).replace(TAGS, " ").match(markers));
  source = source.replace(markers, (found, index: string, place: number) =>
    shown.has(found) && source[place - 1] !== "<" ? found : (written[Number(index)] ?? ""),
  );
  const html = renderMarkdownHtml(source)
    .replace(TAGS, (tag) => tag.replace(markers, ""))
    .replace(markers, '<span data-md-inline="$1"></span>');
  return { html, parts };
}

const TAGS = /<[^<>]*>/g;

import { decodeHtmlEntities, escapeHtml } from "./escapeHtml.ts";
import { findUrls } from "./urls.ts";

type UrlMark = "bare" | "written";

/** Holds for the sanitiser's output, which quotes every attribute and leaves no angle bracket inside one. */
const PLAIN_LINK = /<a ([^<>]*?)href="([^"]*)"([^<>]*)>([^<]*)<\/a>/g;

/**
 * Whoever made a link of a bare address may have taken the comma or the words after it along: such a link is cut back to
 * the address. One that the source text spells out as a link stays as it is.
 */
export function relinkBareUrls(html: string, sourceText = ""): string {
  const marksLeft = new Map<string, UrlMark[]>();

  return html.replace(PLAIN_LINK, (link, before: string, href: string, after: string, label: string) => {
    const text = decodeHtmlEntities(label);
    const target = decodeHtmlEntities(href);
    if (decodeAddress(text) !== decodeAddress(target)) return link;
    const [first] = findUrls(text);
    if (first?.start !== 0 || first.end === text.length) return link;

    const marks = marksLeft.get(text) ?? classifyUrlOccurrences(text, sourceText);
    marksLeft.set(text, marks);
    if (marks.shift() === "written") return link;
    const address = escapeHtml(encodeAddress(first.url));
    return `<a ${before}href="${address}"${after}>${escapeHtml(first.url)}</a>${escapeHtml(text.slice(first.end))}`;
  });
}

/** One mark for each link that shows the address as its text. The target of a link with a label of its own gets none. */
function classifyUrlOccurrences(url: string, sourceText: string): UrlMark[] {
  const marks: UrlMark[] = [];
  for (let at = sourceText.indexOf(url); at >= 0; at = sourceText.indexOf(url, at + url.length)) {
    const before = sourceText.slice(Math.max(0, at - 2), at);
    if (before === "](") continue;
    const isLabel = before.endsWith("[") && sourceText[at + url.length] === "]";
    marks.push(isLabel || before.endsWith("<") ? "written" : "bare");
  }
  return marks;
}

function decodeAddress(address: string): string {
  try {
    return decodeURI(address);
  } catch {
    return address;
  }
}

/** What is encoded already stays so. Half an emoji can't be encoded at all. */
function encodeAddress(url: string): string {
  return encodeURI(url.replace(/\p{Surrogate}/gu, "\uFFFD")).replace(/%25(?=[\da-f]{2})/gi, "%");
}

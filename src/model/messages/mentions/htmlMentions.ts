import { parseChatLink } from "../../../app/links/links.ts";

/** Where a text mentions whom, as its HTML says: the name alone may be somebody else's by now. */
export interface HtmlMention {
  start: number;
  end: number;
  userId: string;
}

/** HTML that has only words, lines, mentions and bare addresses in it. */
interface BareHtml {
  /** Its words without any blanks. */
  letters: string;
  /** In these letters. */
  mentions: HtmlMention[];
}

/**
 * The mentions of a text whose HTML says no more than that. Nothing when the HTML is worth showing: the text alone has the
 * writer's blanks and lines.
 */
export function mentionsOfPlainHtml(html: string, text: string): HtmlMention[] | undefined {
  const bare = readBareHtml(html);
  if (bare?.letters !== text.replace(/\s+/g, "")) return undefined;
  if (bare.mentions.length === 0) return [];
  const places = Array.from(text.matchAll(/\S/g), ({ index }) => index);
  return bare.mentions.map(({ userId, start, end }) => ({
    userId,
    start: places[start] ?? 0,
    end: (places[end - 1] ?? 0) + 1,
  }));
}

/** The HTML isn't sanitised yet. A browser copies formatting that is nested wrongly, so none gets to the parser. */
const OTHER_TAG = /<\/?(?!(?:p|div|br|a)[\s/>])[a-z]/i;
const MAX_TAGS = 1000;

/** Nothing when there is more in it. */
export function readBareHtml(html: string): BareHtml | undefined {
  if (OTHER_TAG.test(html) || html.split("<", MAX_TAGS + 2).length > MAX_TAGS + 1) return undefined;
  const template = document.createElement("template");
  template.innerHTML = html;
  const { content } = template;
  if (content.querySelector(":not(p, div, br, a)")) return undefined;
  const mentioned = new Map<Node | null, string>();
  for (const link of content.querySelectorAll("a")) {
    const address = link.getAttribute("href") ?? "";
    const target = parseChatLink(address);
    if (target?.kind === "user") mentioned.set(link, target.id);
    else if (link.textContent !== address) return undefined;
  }

  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  const mentions: HtmlMention[] = [];
  let letters = "";
  while (texts.nextNode()) {
    const { textContent, parentNode } = texts.currentNode;
    const start = letters.length;
    letters += textContent?.replace(/\s+/g, "") ?? "";
    const userId = mentioned.get(parentNode);
    if (userId && letters.length > start) mentions.push({ userId, start, end: letters.length });
  }
  return { letters, mentions };
}

import { parseChatLink } from "../../../app/links/links.ts";
import { boundedHtml } from "../../../app/markup/boundedHtml.ts";
import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";
import { renderMarkdownHtml } from "../../../app/markup/renderMarkdownHtml.ts";
import { addressIn } from "../../../app/markup/showRealHosts.ts";
import { textOfHtml } from "../../../app/markup/textOfHtml.ts";
import { cutText } from "../../../app/values/cutText.ts";

/**
 * What somebody reads of a message with HTML, where the text beside it says something else: a copy or a quote must not bring
 * words that nobody saw. Nothing where the two say the same, be it in Markdown. `chars` is how much of it anybody will see.
 */
export function otherWordsOfHtml(html: string, text: string, chars = Infinity): string | undefined {
  const safe = boundedHtml(html, text);
  const inOneLine = (words: string) =>
    words
      .replace(/^[ \t]*[•●◦▪]/gm, "")
      .replace(/\s+/g, " ")
      .trim()
      .slice(0, chars);
  const read = textOfHtml(safe);
  // Nearly all messages end here.
  if (!read || [text, markdownToPlainText(text)].some((words) => inOneLine(words) === inOneLine(read)))
    return undefined;
  const readings = [
    read,
    withoutTableMarks(textOfHtml(safe.replaceAll("\n", "<br>"))),
    textOfHtml(safe.replace(/<sup>(?=[\p{L}\p{N}+-])/gu, "<sup>^")),
    ...WORDS_OF_LINK.map((words) => textOfHtml(safe, words)),
  ].map(inOneLine);
  if ([text, textOfHtml(renderMarkdownHtml(text))].some((words) => readings.includes(inOneLine(words))))
    return undefined;
  return chars < Infinity ? read : textOfHtml(safe, (link) => addAddress(link, text, read));
}

/** Some apps draw no tables, and leave them in the HTML as they were written. */
const withoutTableMarks = (words: string): string =>
  words.replace(/^[|:-][ |:-]*$/gm, "").replace(/^\|.*\|$/gm, (row) => row.replaceAll("|", " "));

/** Behind the words of a link, where the text has it as well. In code it would count as a part of that. */
function addAddress(link: HTMLAnchorElement, text: string, read: string): undefined {
  const address = link.getAttribute("href") ?? "";
  const words = link.textContent;
  const isAddress = addressIn(words) || address.replace(/^\w+:(?:\/\/)?|\/$/g, "") === words.trim();
  if (!words.trim() || isAddress || read.includes(address) || !text.includes(address)) return;
  if (link.closest("code") || parseChatLink(address)?.kind === "user") return;
  link.append(` (${address})${words.slice(words.trimEnd().length)}`);
}

/** Beside their HTML, some apps write a person's ID in place of the name, or the address of a link behind its words. */
const WORDS_OF_LINK: ((link: HTMLAnchorElement) => string)[] = [
  ({ href, textContent }) => parseChatLink(href)?.id ?? textContent,
  (link) => `${link.textContent} (${link.getAttribute("href")})`,
];

const EXCERPT_CHARS = 100;

/** For a quote of a line or two, which can be of a heavy message. */
export const otherExcerptOfHtml = (html: string, text: string): string | undefined =>
  otherWordsOfHtml(cutText(html, EXCERPT_CHARS * 15), cutText(text, EXCERPT_CHARS * 5), EXCERPT_CHARS);

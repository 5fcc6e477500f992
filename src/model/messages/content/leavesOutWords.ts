import { decodeHTMLStrict } from "entities";
import { LAYOUT_TAG } from "../../../app/markup/markdownSyntax.ts";
import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";

const TAG = /<!--[^]*?(?:-->|$)|<[^<>]*>/g;
const WORD = /\p{L}[\p{L}\p{M}\p{N}]*/gu;
const ALT = /^<img\s.*?\salt=["']([^"']*)/is;
/** The HTML has them behind its words, or a sign in their place. */
const ADDRESS_OR_EMOJI = /https?:\/\/\S+|@[^\s:@]+:\S+|:[\w+-]+:/g;

/** Whether the HTML of a text hides some of its words, and adds none: to many renderers, `<main>` is a tag. */
export function leavesOutWords(html: string, text: string): boolean {
  const shown = wordsOf(decodeHTMLStrict(html.replace(TAG, (tag) => ` ${ALT.exec(tag)?.[1] ?? ""} `)));
  const written = wordsOf(text);
  if (written.length <= shown.length || !includesInOrder(written, shown)) return false;
  return !includesInOrder(shown, wordsOf(markdownToPlainText(withoutLayout(text)).replace(ADDRESS_OR_EMOJI, " ")));
}

/** An agent can lay out its text with HTML too. A word in angle brackets, such as `<table>`, has no end. */
function withoutLayout(text: string): string {
  const ended = new Set([...text.matchAll(/<\/(\w+)>/g)].map(([, name]) => name));
  const isLayout = (tag: string) => LAYOUT_TAG.test(tag) && (/^<br\b/i.test(tag) || ended.has(/\w+/.exec(tag)?.[0]));
  return text.replace(TAG, (tag) => (isLayout(tag) ? " " : tag));
}

const wordsOf = (text: string): string[] => text.match(WORD) ?? [];

function includesInOrder(all: string[], some: string[]): boolean {
  let found = 0;
  for (const word of all) if (word === some[found]) found += 1;
  return found === some.length;
}

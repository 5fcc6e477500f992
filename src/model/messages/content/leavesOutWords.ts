import { decodeHTMLStrict } from "entities";
import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";

const TAG = /<!--[^]*?(?:-->|$)|<[^<>]*>/g;
const WORD = /\p{L}[\p{L}\p{M}\p{N}]*/gu;
/** The HTML has them behind its words. */
const ADDRESS = /https?:\/\/\S+|@[^\s:@]+:\S+/g;

/** Whether the HTML of a text hides some of its words, and adds none: to many renderers, `<main>` is a tag. */
export function leavesOutWords(html: string, text: string): boolean {
  const shown = wordsOf(decodeHTMLStrict(html.replace(TAG, " ")));
  const written = wordsOf(text);
  if (written.length <= shown.length || !includesInOrder(written, shown)) return false;
  return !includesInOrder(shown, wordsOf(markdownToPlainText(text).replace(ADDRESS, " ")));
}

const wordsOf = (text: string): string[] => text.match(WORD) ?? [];

function includesInOrder(all: string[], some: string[]): boolean {
  let found = 0;
  for (const word of all) if (word === some[found]) found += 1;
  return found === some.length;
}

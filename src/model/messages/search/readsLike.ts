import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";

/** Chinese has no spaces: each of its signs can have a mark beside it. */
const WORDS = /\p{Script=Han}|(?:(?!\p{Script=Han})[\p{L}\p{M}\p{N}])+/gu;

/** Whether a text has the phrase in it, as it was written or as it reads without its marks and line ends. */
export function readsLike(phrase: string): (text: string) => boolean {
  const wanted = phrase.toLocaleLowerCase();
  const inOneLine = withPlainBlanks(wanted);
  const words = wanted.match(WORDS);
  return (text) => {
    const written = text.toLocaleLowerCase();
    if (written.includes(wanted)) return true;
    // Reading a text takes a hundred times as long.
    const hasWords = words?.every((word) => written.includes(word)) ?? false;
    return hasWords && withPlainBlanks(markdownToPlainText(text).toLocaleLowerCase()).includes(inOneLine);
  };
}

const withPlainBlanks = (text: string): string => text.replace(/\s+/g, " ");

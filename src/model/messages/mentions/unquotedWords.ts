import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";

const FENCE = /^\s*(`{3,}(?![^`]*`)|~{3,})/;
const INLINE_CODE = /`+[^`]*`+/g;

/**
 * The words of a Markdown text outside its quotes and code. Line by line, without the renderer: this is asked of every
 * unread message, and a text can be made to keep a renderer busy.
 */
export function unquotedWords(markdown: string): string {
  let fence = "";
  /** What the lines since the last blank one are. */
  let block: "words" | "quote" | undefined;
  const words = markdown.split("\n").filter((line) => {
    if (fence) {
      if (line.trimStart().startsWith(fence)) fence = "";
      return false;
    }
    fence = FENCE.exec(line)?.[1] ?? "";
    if (fence || !line.trim()) block = undefined;
    else if (/^\s*>/.test(line)) block = "quote";
    else if (!/^(?: {4}|\t)/.test(line)) block ??= "words";
    return block === "words";
  });
  return markdownToPlainText(words.join("\n").replace(INLINE_CODE, " "));
}

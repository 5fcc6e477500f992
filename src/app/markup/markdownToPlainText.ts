import { ADDRESS, withoutMarksInWords } from "./markdownWords.ts";

/*
 * Anybody can send any text, so every pattern here reads its input once. Where an opening mark finds no closing one,
 * no later mark can either: the pattern then swallows what it has searched, and that match is put back unchanged.
 */

const ANY_MARK = /[*_`~#>[\]|-]/;
/** With the language, if there is one. A command right after the fence stays. */
const FENCE = /^\s*(?:`{3,}(?=[^`]*$)|~{3,})\s*(?:[\w+#.-]*\s*$)?/;
const IMAGE = /!\[([^\]]*)(?:\]\(([^)]*)(\))?)?/g;
const LINK = /\[([^\]]+)(?:\]\(([^)]*)(\))?)?/g;

const INLINE_MARKS = [
  /()`([^`]+)`/g,
  // The stars before `/dist和**/build` are no mark.
  /()\*\*(?=\S)(?:\/[^\s*，。；：、]+(?=\*\*\/|[，。；：、])|(.*?\S)\*\*|.*)/g,
  /(^|\W)__(?=\S)(?:(.*?\S)__(?!\w)|.*)/g,
  /()~~(?=\S)(?:(.*?\S)~~|.*)/g,
  /(^|[^\w*])\*(?!\s)([^*]*[^\s*])\*(?![\w*])/g,
  /(^|\W)_(?!\s)([^_]*[^\s_])_(?!\w)/g,
];

/** Heading, quote, task and bullet. */
const LEADING_MARKS = [/^\s{0,3}#{1,6}\s+/, /^\s{0,3}>\s?/, /^\s*[-*+]\s+\[[ xX]\]\s+/, /^\s*[-*+]\s+/];

/** The words of a Markdown text without its marks, for wherever a message is shown as a line of text. */
export function markdownToPlainText(text: string): string {
  if (!ANY_MARK.test(text)) return text;
  return text
    .split("\n")
    .map((line) => line.replace(FENCE, ""))
    .join("\n")
    .replace(IMAGE, keepLabel)
    .replace(LINK, keepLabel)
    .split("\n")
    .filter(Boolean)
    .map(withoutMarks)
    .filter((line) => line && !isTableSeparator(line) && !isRule(line))
    .join("\n")
    .trim();
}

function keepLabel(whole: string, label: string, target = "", closed?: string): string {
  const [address = "", ...title] = target.trim().split(/\s+/);
  return closed && ADDRESS.test(address) ? [label, ...title].join(" ") : whole;
}

const keepInner = (whole: string, lead: string, inner?: string): string => (inner ? lead + inner : whole);

function withoutMarks(line: string): string {
  const marked = withoutMarksInWords(line, STAR, UNDERSCORE);
  const words = INLINE_MARKS.reduce((rest, marks) => rest.replace(marks, keepInner), marked);
  const plain = LEADING_MARKS.reduce((rest, mark) => rest.replace(mark, ""), words);
  return plain.replaceAll(STAR, "*").replaceAll(UNDERSCORE, "_");
}

/** These stand for signs that are no marks, until the marks are gone. */
const STAR = "\uFFFE";
const UNDERSCORE = "\uFFFF";

function isTableSeparator(line: string): boolean {
  const cells = line
    .trim()
    .replace(/^\||\|$/g, "")
    .split("|");
  return cells.every((cell) => /^:?-{3,}:?$/.test(cell.trim()));
}

const isRule = (line: string): boolean => /^(?:-{3,}|\*{3,}|_{3,})$/.test(line.replace(/\s+/g, ""));

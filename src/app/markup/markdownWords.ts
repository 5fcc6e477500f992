/* Where signs that Markdown takes for marks are part of what somebody wrote. */

/** What a link can lead to: a site, a path or a file. Anything else would be words that nobody gets to see. */
export const ADDRESS = /^(?:(?:https?:|mailto:|mxc:|[\w.~-]*\/|#)\S*|\S+\.[a-z][a-z\d]*)$/i;

/** After the fence of a code block. Anything else is a line of the code. */
export const LANGUAGE = /^[\w+#.-]*$/;

const STARS_IN_WORDS = [
  // `5*7`, `build/*.js` and `src/**/test`
  /[a-z\d]\*+(?=\d)|\/\*(?!\*)|\/\*\*(?=\/(?!\*\*))/,
  // `dist/**和build/**`, `s3:*和ec2:*`
  /(?<sign>\/\*|[:=])\*(?=[^\s*]+\k<sign>\*)/,
  // `*.log` and `*.*`
  /(?<![\w*])\*\.(?:(?=\w)|\*(?!\*))/,
  // `count(*)`, `"*"` and `"s3:*"`. A quoted word without a star is passed over, so that its end begins no other.
  /[(“‘「]\*+(?=[)”’」])|(?<!\w)(?<quote>["'])[^\s"'*]*(?:\*+[^\s"'*]*)?\k<quote>/,
];
const STAR_IN_WORD = new RegExp(STARS_IN_WORDS.map(({ source }) => source).join("|"), "gi");

/** `__init__.py`, `src/__tests__` and `__init__(self)`. */
const NAME = /[\w./]+\(?/g;
const LINE_IN_NAME = /[a-z\d]_+(?:[./][a-z\d]|\()|[a-z\d][./]_+[a-z\d]/i;

/** Puts letters in place of such stars and underscores. Each other sign keeps its place. */
export function withoutMarksInWords(text: string, star = "a", line = "a"): string {
  return text
    .replace(STAR_IN_WORD, (word) => word.replaceAll("*", star))
    .replace(NAME, (name) => (LINE_IN_NAME.test(name) ? name.replaceAll("_", line) : name));
}

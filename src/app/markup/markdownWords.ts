/* Where signs that Markdown takes for marks are part of what somebody wrote. */

/** What a link can lead to: a site, a path or a file. Anything else would be words that nobody gets to see. */
export const ADDRESS = /^(?:(?:https?:|mailto:|mxc:|[\w.~-]*\/|#)\S*|\S+\.[a-z][a-z\d]*)$/i;

/** After the fence of a code block. Anything else is a line of the code. */
export const LANGUAGE = /^[\w+#.-]*$/;

/** `5*7`, `build/*.js` and `count(*)`. */
const STAR_IN_FORMULA = /[a-z\d]\*+(?=\d)|\/\*(?!\*)|\(\*+(?=\))/gi;
/** `__init__.py`, `src/__tests__` and `__init__(self)`. */
const NAME = /[\w./]+\(?/g;
const LINE_IN_NAME = /[a-z\d]_+(?:[./][a-z\d]|\()|[a-z\d][./]_+[a-z\d]/i;

/** Puts letters in place of such stars and underscores. Each other sign keeps its place. */
export function withoutMarksInWords(text: string, star = "a", line = "a"): string {
  return text
    .replace(STAR_IN_FORMULA, (formula) => formula.replaceAll("*", star))
    .replace(NAME, (name) => (LINE_IN_NAME.test(name) ? name.replaceAll("_", line) : name));
}

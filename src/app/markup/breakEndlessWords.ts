const ENDLESS = 1000;
const STRETCH = new RegExp(`\\S{1,${ENDLESS}}`, "g");
/** Arabic, Indic and South East Asian scripts, whose letters take their shape from those beside them. */
const SHAPED_LETTER = /[\u0600-\u1DFF\uFB50-\uFDFF]/;
/** On one letter. No writing has nearly as many. */
const HEAP_OF_ACCENTS = /\p{M}{100}/gu;

/**
 * A browser shapes such a word anew for each line that it fills, which takes seconds for the longest that a message can
 * hold. An invisible space now and then ends that. A heap of thousands of accents takes as long, and needs a real space, if
 * a narrow one. Safe for markup too: no tag or entity has such a letter.
 */
export function breakEndlessWords(text: string): string {
  if (text.length < ENDLESS) return text;
  const accented = text.replace(HEAP_OF_ACCENTS, "$&\u200A");
  if (!SHAPED_LETTER.test(accented)) return accented;
  return accented.replace(STRETCH, (word) => (word.length < ENDLESS ? word : word.replace(SHAPED_LETTER, "\u200B$&")));
}

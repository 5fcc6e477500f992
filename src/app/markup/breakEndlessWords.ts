const ENDLESS = 1000;
const STRETCH = new RegExp(`\\S{1,${ENDLESS}}`, "g");
/** Arabic, Indic and South East Asian scripts, whose letters take their shape from those beside them. */
const SHAPED_LETTER = /[\u0600-\u1DFF\uFB50-\uFDFF]/;

/**
 * A browser shapes such a word anew for each line that it fills, which takes seconds for the longest that a message can
 * hold. An invisible space now and then ends that. Safe for markup too: no tag or entity has such a letter.
 */
export function breakEndlessWords(text: string): string {
  if (text.length < ENDLESS || !SHAPED_LETTER.test(text)) return text;
  return text.replace(STRETCH, (word) => (word.length < ENDLESS ? word : word.replace(SHAPED_LETTER, "\u200B$&")));
}

import { cutText } from "./cutText.ts";

const FOLDED_CHARS = 8000;
const FOLDED_LINES = 100;

/** Far more of a text than its fold shows. Browsers take seconds to lay out forty of the longest texts. */
export const startInFold = (text: string): string => cutText(text, FOLDED_CHARS).split("\n", FOLDED_LINES).join("\n");

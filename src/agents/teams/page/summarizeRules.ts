import { rulesOnOneLine } from "../../../model/teams/roomRules.ts";

const LIST_MARK = /^[^\S\n]*(?:[•*–-]|\d+[.)])(?=\s|$)/gm;

/** A team's own rules on one line, without the bullets and numbers of a list. */
export const summarizeRules = (text: string): string => rulesOnOneLine(text.replace(LIST_MARK, ""));

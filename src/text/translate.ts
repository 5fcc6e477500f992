import i18next from "i18next";
import "./setup.ts";
import type { TextKey } from "./catalogue.ts";

export type TextValues = Record<string, string | number>;

/** Those without values. A row of a chat asks for a dozen, and looking one up takes a hundredth of a millisecond. */
const plainTexts = new Map<TextKey, string>();

/** The text of a key in the app's language. `count` also chooses the plural form. */
export function translate(key: TextKey, values?: TextValues): string {
  if (values) return i18next.t(key, values);
  const text = plainTexts.get(key) ?? i18next.t(key);
  plainTexts.set(key, text);
  return text;
}

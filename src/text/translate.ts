import i18next from "i18next";
import "./setup.ts";
import type { TextKey } from "./catalogue.ts";

export type TextValues = Record<string, string | number>;

/** The text of a key in the app's language. `count` also chooses the plural form. */
export function translate(key: TextKey, values?: TextValues): string {
  return i18next.t(key, values ?? {});
}

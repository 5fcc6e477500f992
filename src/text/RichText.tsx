import type { ReactElement } from "react";
import { Trans } from "react-i18next";
import type { TextKey } from "./catalogue.ts";
import type { TextValues } from "./translate.ts";

interface RichTextProps {
  textKey: TextKey;
  /** The element of each tag that the text holds. */
  tags: Record<string, ReactElement>;
  values?: TextValues;
  /** Set where a value is free text typed by a person: markup in it then shows as typed. */
  escapeValues?: boolean;
}

/** A translated text with a few inline tags, shown as the view's own elements. */
export function RichText({ textKey, tags, values, escapeValues = false }: RichTextProps) {
  // As a plain string: the union of all keys is too much for the component's own types.
  const key: string = textKey;
  return (
    <Trans
      i18nKey={key}
      components={tags}
      values={values}
      tOptions={{ interpolation: { escapeValue: escapeValues } }}
      shouldUnescape={escapeValues}
    />
  );
}

/*
 * Draws a controlled text field and its icon inside one label, so a press on the icon focuses the
 * field too. The caller holds the text: typing reports the new string, and the clear button shows
 * only while there is text and an onClear to call.
 */
import { Search, X } from "lucide-react";
import type { ComponentProps } from "react";
import { translate } from "../../text/translate.ts";

interface SearchFieldProps extends Omit<ComponentProps<"input">, "onChange"> {
  value: string;
  onChange(text: string): void;
  onClear?(): void;
}

export function SearchField({ onChange, onClear, ...input }: SearchFieldProps) {
  return (
    <label className="search">
      <Search className="icon s16" aria-hidden />
      <input
        type="text"
        aria-label={input.placeholder}
        autoCapitalize="none"
        autoCorrect="off"
        autoComplete="off"
        spellCheck={false}
        {...input}
        onChange={(event) => onChange(event.target.value)}
      />
      {onClear && input.value && (
        <button
          type="button"
          className="-mr-1 p-1"
          aria-label={translate("shared.ui.clearSearch")}
          onClick={(event) => {
            // The label around it would hand the focus back to the field.
            event.preventDefault();
            // The field doesn't empty itself: the text goes once the caller passes an empty value.
            onClear();
          }}
        >
          <X className="icon s16" aria-hidden />
        </button>
      )}
    </label>
  );
}

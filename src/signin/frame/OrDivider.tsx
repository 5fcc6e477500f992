/*
 * Sets a word between two lines, drawn by the paragraph's own pseudo-elements.
 */
import { translate } from "../../text/translate.ts";

export function OrDivider() {
  return (
    <p className="flex items-center gap-3 type-note text-faint before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
      {translate("auth.or")}
    </p>
  );
}

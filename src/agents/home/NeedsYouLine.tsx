/*
 * Writes one sentence about who needs the user, split into three spans so that CSS can shorten the
 * names without touching the words around them.
 */
import { joinNames } from "../../text/nameList.ts";
import { fillTextSlot, TEXT_SLOT_MARK } from "../../text/textSlot.ts";
import { translate } from "../../text/translate.ts";

/** Long names are cut, and what they want never is. */
export function NeedsYouLine({ names }: { names: readonly string[] }) {
  // Translated with a mark in place of the names, because their position in the sentence differs
  // between languages.
  const text = translate("agents.needsYou", { count: names.length, names: TEXT_SLOT_MARK });
  const [before, shown, after] = fillTextSlot(text, joinNames(names));
  return (
    <span className="needs-you" data-testid="text-needs-you">
      {before && <span>{before}</span>}
      <span className="cut">{shown}</span>
      <span>{after}</span>
    </span>
  );
}

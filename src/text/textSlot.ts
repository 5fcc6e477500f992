/** Stands in a translated text where a view puts an element. */
export const TEXT_SLOT_MARK = "\u0001";

/** Splits a translated text at the first mark: the text before, the element, the text after. */
export function fillTextSlot<Element>(text: string, element: Element): [string, Element, string] {
  const [before = "", after = ""] = text.split(TEXT_SLOT_MARK);
  return [before, element, after];
}

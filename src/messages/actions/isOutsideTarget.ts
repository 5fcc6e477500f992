import type { SyntheticEvent } from "react";

/** React also hands a row the events of layers that it opened elsewhere in the page, such as a picture's viewer. */
export function isOutsideTarget({ currentTarget, target }: SyntheticEvent): boolean {
  return !(target instanceof Node && currentTarget.contains(target));
}

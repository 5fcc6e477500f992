import { type MouseEvent, useRef } from "react";

/**
 * For `onClickCapture` of a lightbox. The second half of the double click that opened it would press whatever has come to
 * lie under the pointer.
 */
export function useOwnClicks(): (click: MouseEvent) => void {
  const begun = useRef(false);
  return (click) => {
    begun.current ||= click.detail < 2;
    if (begun.current) return;
    click.stopPropagation();
    click.preventDefault();
  };
}

/**
 * Shows a cell's label as a tooltip, measured and placed by hand; this is its gap to the cell and
 * to the picker's sides.
 */
const EDGE_PX = 4;

/** The name of a cell's emoji, above the cell and inside the picker. */
export function EmojiTooltip({ cell }: { cell: HTMLElement }) {
  // A new function on each render, so React calls it again and the tooltip is placed anew when the
  // cell changes.
  function place(tip: HTMLElement | null): void {
    if (!tip?.parentElement) return;
    const picker = tip.parentElement.getBoundingClientRect();
    const { left, top, width } = cell.getBoundingClientRect();
    const centred = left - picker.left + (width - tip.offsetWidth) / 2;
    tip.style.left = `${Math.max(EDGE_PX, Math.min(centred, picker.width - tip.offsetWidth - EDGE_PX))}px`;
    tip.style.top = `${top - picker.top - tip.offsetHeight - EDGE_PX}px`;
  }

  return (
    <span ref={place} className="tooltip cut" aria-hidden>
      {cell.getAttribute("aria-label")}
    </span>
  );
}

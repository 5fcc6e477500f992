import { EMOJI_CATEGORIES, type EmojiCategory } from "./emojiSections.ts";

export const cellOf = (target: EventTarget) =>
  target instanceof Element ? target.closest<HTMLElement>("[data-emoji]") : null;

export const cellsOf = (grid: HTMLElement | null) => [...(grid?.querySelectorAll<HTMLElement>("[data-emoji]") ?? [])];

export const sectionTop = (grid: HTMLElement, category: EmojiCategory): number | undefined =>
  grid.querySelector<HTMLElement>(`[data-category="${category}"]`)?.offsetTop;

/** The category whose section is at the grid's upper edge. */
export function categoryAtTop(grid: HTMLElement): EmojiCategory {
  const reached = EMOJI_CATEGORIES.findLast(({ id }) => (sectionTop(grid, id) ?? Infinity) <= grid.scrollTop + 4);
  return reached?.id ?? "recent";
}

export const isScrolledToEnd = (grid: HTMLElement): boolean =>
  grid.scrollTop + grid.clientHeight >= grid.scrollHeight - 2;

/** The cell that an arrow key leads to; "search" above the first row, nothing for any other key. */
export function cellAfterKey(
  key: string,
  index: number,
  count: number,
  columns: number,
): number | "search" | undefined {
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns };
  const step = steps[key];
  if (step === undefined) return undefined;
  if (key === "ArrowUp" && index < columns) return "search";
  return Math.min(count - 1, Math.max(0, index + step));
}

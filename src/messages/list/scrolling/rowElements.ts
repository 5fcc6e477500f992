/** A row, and how far its top lies under the top of the view. */
export interface RowOffset {
  id: string;
  offset: number;
}

/** A place in a chat. The further rows stand in, in their order, when the first has gone. */
export interface ScrollPlace extends RowOffset {
  others: RowOffset[];
}

/** The scrolling box, and the element whose children are the blocks of rows. */
export interface ListElements {
  scroller: HTMLElement;
  rows: HTMLElement;
}

const ROWS_IN_A_PLACE = 8;

const idOf = (row: Element): string => row.getAttribute("data-event-id") ?? "";

const rowAfter = (row: Element) => row.nextElementSibling ?? row.parentElement?.nextElementSibling?.firstElementChild;
const rowBefore = (row: Element) =>
  row.previousElementSibling ?? row.parentElement?.previousElementSibling?.lastElementChild;

export const lastRowElement = (rows: Element) => rows.lastElementChild?.lastElementChild;

export function findRowElement(rows: Element, id: string): Element | undefined {
  let row = lastRowElement(rows);
  while (row && idOf(row) !== id) row = rowBefore(row);
  return row ?? undefined;
}

/** Nothing for a row that is not there or draws nothing. */
export function offsetOfRow({ scroller, rows }: ListElements, id: string): number | undefined {
  const box = findRowElement(rows, id)?.getBoundingClientRect();
  return box?.height ? box.top - scroller.getBoundingClientRect().top : undefined;
}

export function isInView(scroller: Element, element: Element): boolean {
  const view = scroller.getBoundingClientRect();
  const box = element.getBoundingClientRect();
  return box.height > 0 && box.bottom > view.top && box.top < view.bottom;
}

export function captureScrollPlace({ scroller, rows }: ListElements): ScrollPlace | undefined {
  const { top } = scroller.getBoundingClientRect();
  const found: RowOffset[] = [];
  let row = firstRowBelow(rows, top + 1);
  for (; row && found.length < ROWS_IN_A_PLACE; row = rowAfter(row)) {
    const box = row.getBoundingClientRect();
    if (box.height > 0) found.push({ id: idOf(row), offset: box.top - top });
  }
  // The topmost row loses its date and its sender's name when older ones come: held by its top, all under it would move.
  const topmost = firstRowBelow(rows, rows.getBoundingClientRect().top + 1);
  const first = found.find(({ id, offset }) => offset >= 0 && (!topmost || id !== idOf(topmost))) ?? found[0];
  return first && { ...first, others: found.filter((other) => other !== first) };
}

export function firstRowInView({ scroller, rows }: ListElements): string | null {
  const row = firstRowBelow(rows, scroller.getBoundingClientRect().top + 1);
  return row ? idOf(row) : null;
}

/** The lowest row in view that the server knows. */
export function lastRowInView({ scroller, rows }: ListElements): string | null {
  const view = scroller.getBoundingClientRect();
  let row = firstRowBelow(rows, view.bottom - 1) ?? lastRowElement(rows);
  for (; row; row = rowBefore(row)) {
    const box = row.getBoundingClientRect();
    if (box.bottom <= view.top) break;
    if (box.height > 0 && box.top < view.bottom && idOf(row).startsWith("$")) return idOf(row);
  }
  return null;
}

/** The first row that ends under a line of the window. */
function firstRowBelow(rows: Element, y: number): Element | null | undefined {
  const block = firstChildBelow(rows, y);
  return block && firstChildBelow(block, y);
}

/** Searches by halves: this runs at every frame of a scroll. */
function firstChildBelow({ children }: Element, y: number): Element | null {
  let low = 0;
  let high = children.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((children.item(middle)?.getBoundingClientRect().bottom ?? y) > y) high = middle;
    else low = middle + 1;
  }
  return children.item(low);
}

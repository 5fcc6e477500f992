import { Fragment, type ReactNode } from "react";
import { MARGIN_PX, type Sight } from "../../../app/ui/useSight.ts";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";

interface SomeRowsProps<Entry> {
  entries: readonly Entry[];
  sight: Sight;
  /** Where in the scrolling list the first of them stands. */
  offset: number;
  children(entry: Entry): ReactNode;
}

/** Draws the rows in sight, and keeps the room for the others free. */
export function SomeRows<Entry extends ContactEntry>({ entries, sight, offset, children }: SomeRowsProps<Entry>) {
  const { top, height, rowHeight } = sight;
  const placeAt = (y: number) => Math.min(entries.length, Math.max(0, Math.floor((y - offset) / rowHeight)));
  const first = placeAt(top - MARGIN_PX);
  return (
    <div style={{ height: entries.length * rowHeight, paddingTop: first * rowHeight }}>
      {entries.slice(first, placeAt(top + height + MARGIN_PX)).map((entry) => (
        <Fragment key={entry.userId}>{children(entry)}</Fragment>
      ))}
    </div>
  );
}

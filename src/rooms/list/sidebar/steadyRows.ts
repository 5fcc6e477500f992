import { HEIGHTS, type Sight } from "../../../app/ui/useSight.ts";
import type { ListEntry } from "./arrangeRows.ts";

/** Tells entries apart: the room's ID, or a word. */
export function keyOf(entry: ListEntry): string {
  if ("roomId" in entry) return entry.roomId;
  if ("heading" in entry) return entry.over;
  return "row" in entry ? entry.row : entry.gone;
}

export const heightOf = (entry: ListEntry, rowHeight: number): number =>
  "heading" in entry ? HEIGHTS.heading : rowHeight;

/** The entries as they are by now, in the places that they had. What has gone leaves its place free, a new row comes last. */
export function keepOrder(shown: readonly ListEntry[], entries: readonly ListEntry[]): readonly ListEntry[] {
  if (shown.length === 0) return entries;
  const byKey = new Map(entries.map((entry) => [keyOf(entry), entry]));
  const kept = shown.map((entry): ListEntry => {
    const key = keyOf(entry);
    const now = byKey.get(key) ?? ("heading" in entry ? entry : { gone: key });
    byKey.delete(key);
    return now;
  });
  return [...kept, ...[...byKey.values()].filter((entry) => !("heading" in entry))];
}

/** How far down the rows in sight have moved from one list to the next: most of them, as one of them may have risen. */
export function shiftInSight(
  before: readonly ListEntry[],
  after: readonly ListEntry[],
  { top, height, rowHeight }: Sight,
): number {
  const places = new Map<string, number>();
  let end = 0;
  for (const entry of after) {
    places.set(keyOf(entry), end);
    end += heightOf(entry, rowHeight);
  }
  const shifts: number[] = [];
  let place = 0;
  for (const entry of before) {
    const now = places.get(keyOf(entry));
    const next = place + heightOf(entry, rowHeight);
    if (now !== undefined && next > top && place < top + height) shifts.push(now - place);
    place = next;
  }
  return shifts.toSorted((one, other) => one - other)[shifts.length >> 1] ?? 0;
}

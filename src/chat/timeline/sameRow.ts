import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

export const isSameValue = (one: unknown, other: unknown): boolean =>
  one === other || (typeof one === "object" && JSON.stringify(one) === JSON.stringify(other));

/** The old row when the new one says the same: its bubble then isn't drawn again. */
export function keepIfSame(old: TimelineEvent | undefined, row: TimelineEvent): TimelineEvent {
  if (!old) return row;
  const fields = Object.keys({ ...old, ...row });
  return fields.every((field) => isSameValue(Reflect.get(old, field), Reflect.get(row, field))) ? old : row;
}

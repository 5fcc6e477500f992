const { compare: compareIds } = new Intl.Collator("en");

interface ThreadEvent {
  ts: number;
  id?: string;
}

/** Oldest first, and the same order on every device, also for events of one moment. */
export function compareThreadEvents(one: ThreadEvent, other: ThreadEvent): number {
  return one.ts - other.ts || compareIds(one.id ?? "", other.id ?? "");
}

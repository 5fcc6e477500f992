/** A message that a text cites by its event ID. */
export interface EventRef {
  /** As written, with its "$". */
  id: string;
  /** A whole event ID, not only its beginning. */
  full: boolean;
}

const EVENT_REF_MIN_CHARS = 8;
const EVENT_REF_MAX_CHARS = 43;
const EVENT_REF_MAX_COUNT = 3;

const EVENT_REF_PATTERN = new RegExp(
  `(^|[^\\w$-])(\\$[\\w-]{${EVENT_REF_MIN_CHARS},${EVENT_REF_MAX_CHARS}})(?![\\w:-])`,
  "g",
);

/** The first few distinct references of a text. A message doesn't cite itself. */
export function findEventRefs(text: string, ownEventId: string): EventRef[] {
  const ids = [...new Set(scanEventRefs(text).map(({ id }) => id))].slice(0, EVENT_REF_MAX_COUNT);
  return ids.filter((id) => id !== ownEventId).map((id) => ({ id, full: id.length === EVENT_REF_MAX_CHARS + 1 }));
}

/** Every place where a reference stands. What has no letter in it is an amount of money or a date. */
export function scanEventRefs(text: string): { id: string; start: number; end: number }[] {
  if (!text.includes("$")) return [];
  return [...text.matchAll(EVENT_REF_PATTERN)].flatMap(({ 1: before = "", 2: id = "", index }) => {
    const start = index + before.length;
    return /[A-Za-z]/.test(id) ? [{ id, start, end: start + id.length }] : [];
  });
}

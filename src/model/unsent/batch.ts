/** Marks the messages of one send that has several parts: files, and a text with them. */
export const BATCH_CONTENT_KEY = "com.wyndlark.batch";

export interface BatchMarker {
  /** Shared by all parts. */
  id: string;
  /** The part's place, from 0. */
  index: number;
  count: number;
}

/** One for each part of a send; none when it has only one. */
export function batchMarkers(count: number): BatchMarker[] {
  if (count < 2) return [];
  // Pages served over plain HTTP have no UUIDs.
  const id = crypto.randomUUID?.() ?? Date.now().toString(36) + Math.random().toString(36).slice(2);
  return Array.from({ length: count }, (_, index) => ({ id, index, count }));
}

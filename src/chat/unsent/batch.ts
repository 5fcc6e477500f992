/** Marks the messages of one send that has several parts: files, and a text with them. */
export const BATCH_CONTENT_KEY = "com.wyndlark.batch";

export interface BatchMarker {
  /** Shared by all parts. */
  id: string;
  /** The part's place, from 0. */
  index: number;
  count: number;
}

/** The mark alone, to be spread into the content made from another one. */
export function copyBatchKey(content: Readonly<Record<string, unknown>>): Record<string, unknown> {
  return BATCH_CONTENT_KEY in content ? { [BATCH_CONTENT_KEY]: content[BATCH_CONTENT_KEY] } : {};
}

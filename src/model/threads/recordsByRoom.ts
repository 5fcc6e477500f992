import { deepCompare } from "matrix-js-sdk/lib/utils.js";

/** What is known of threads: by room, then by the ID of the thread's root. */
export type RecordsByRoom<Record> = ReadonlyMap<string, ReadonlyMap<string, Record>>;

const NOTHING: ReadonlyMap<string, never> = new Map<string, never>();

/** A room's records. The same empty map for every room without any, so that selectors see no change. */
export function recordsOf<Record>(byRoom: RecordsByRoom<Record>, roomId: string): ReadonlyMap<string, Record> {
  return byRoom.get(roomId) ?? NOTHING;
}

/** With a thread's new record, or without it. The maps and the record stay the same objects when that changes nothing. */
export function withRecord<Record>(
  byRoom: RecordsByRoom<Record>,
  roomId: string,
  rootId: string,
  record: Record | null,
): RecordsByRoom<Record> {
  const known = recordsOf(byRoom, roomId);
  if (record ? deepCompare(known.get(rootId), record) : !known.has(rootId)) return byRoom;
  const records = new Map(known);
  if (record) records.set(rootId, record);
  else records.delete(rootId);
  return new Map(byRoom).set(roomId, records);
}

export function withoutRoom<Record>(byRoom: RecordsByRoom<Record>, roomId: string): RecordsByRoom<Record> {
  if (!byRoom.has(roomId)) return byRoom;
  const rest = new Map(byRoom);
  rest.delete(roomId);
  return rest;
}

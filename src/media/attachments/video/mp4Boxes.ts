const CONTAINER_BOXES = new Set(["trak", "mdia", "minf", "stbl"]);
const MAX_32_BITS = 0xffff_ffff;

interface Mp4Box {
  type: string;
  start: number;
  /** With its header. */
  size: number;
  /** Where its payload begins. */
  body: number;
}

/** The boxes that fill a range exactly; nothing when it holds anything else. */
export function readMp4Boxes(view: DataView, start: number, end: number): Mp4Box[] | undefined {
  const boxes: Mp4Box[] = [];
  for (let at = start; at < end;) {
    if (end - at < 8) return undefined;
    const shortSize = view.getUint32(at);
    const header = shortSize === 1 ? 16 : 8;
    if (end - at < header) return undefined;
    const size = shortSize === 1 ? Number(view.getBigUint64(at + 8)) : shortSize || end - at;
    if (size < header || at + size > end) return undefined;
    const type = String.fromCharCode(...new Uint8Array(view.buffer, view.byteOffset + at + 4, 4));
    boxes.push({ type, start: at, size, body: at + header });
    at += size;
  }
  return boxes;
}

/** Raises every chunk offset under a "moov" box in place. After false, the bytes are good for nothing. */
export function shiftChunkOffsets(view: DataView, moov: Mp4Box, delta: number): boolean {
  const tables = findOffsetTables(view, moov);
  // Without a table the index is compressed, and its offsets are out of reach.
  return tables !== undefined && tables.length > 0 && tables.every((table) => shiftTable(view, table, delta));
}

function findOffsetTables(view: DataView, container: Mp4Box): Mp4Box[] | undefined {
  const boxes = readMp4Boxes(view, container.body, container.start + container.size);
  if (!boxes) return undefined;
  const tables = boxes.filter(({ type }) => type === "stco" || type === "co64");
  for (const box of boxes.filter(({ type }) => CONTAINER_BOXES.has(type))) {
    const inner = findOffsetTables(view, box);
    if (!inner) return undefined;
    tables.push(...inner);
  }
  return tables;
}

function shiftTable(view: DataView, { type, start, size, body }: Mp4Box, delta: number): boolean {
  const width = type === "co64" ? 8 : 4;
  const first = body + 8;
  if (first > start + size) return false;
  const end = first + view.getUint32(body + 4) * width;
  if (end > start + size) return false;
  for (let at = first; at < end; at += width) {
    if (width === 8) view.setBigUint64(at, view.getBigUint64(at) + BigInt(delta));
    else if (view.getUint32(at) + delta > MAX_32_BITS) return false;
    else view.setUint32(at, view.getUint32(at) + delta);
  }
  return true;
}

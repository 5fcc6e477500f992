/*
 * Builds tiny MP4 files as byte lists, runs them through mp4Faststart and compares the whole
 * output. The first table of cases has the index behind the media, so it must move and its chunk
 * offsets must grow by its own length. The second holds inputs that must come back byte for byte.
 */
import { expect, test } from "vitest";
import { mp4Faststart } from "./mp4Faststart.ts";

type Bytes = number[];

const uint32 = (value: number): Bytes => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);
const letters = (text: string): Bytes => [...new TextEncoder().encode(text)];
const box = (type: string, ...payload: Bytes[]): Bytes => [
  ...uint32(8 + payload.flat().length),
  ...letters(type),
  ...payload.flat(),
];
const track = (table: Bytes) => box("trak", box("mdia", box("minf", box("stbl", table))));
const stco = (offset: number, count = 1) => box("stco", uint32(0), uint32(count), uint32(offset));
const co64 = (offset: number) => box("co64", uint32(0), uint32(1), uint32(0), uint32(offset));
/**
 * The two tracks cover 32-bit and 64-bit tables; the 2 between their offsets shows that each keeps
 * its own value.
 */
const moov = (offset: number) => box("moov", track(stco(offset)), track(co64(offset + 2)));

const FTYP = box("ftyp", letters("isom"));
const MDAT = box("mdat", letters("abcd"));
/**
 * A size field of 1 puts the real size, 20 here, into the eight bytes behind the type.
 */
const LONG_MDAT = [...uint32(1), ...letters("mdat"), ...uint32(0), ...uint32(20), ...letters("abcd")];

async function rearranged(...boxes: Bytes[]): Promise<Bytes> {
  return [...new Uint8Array(await (await mp4Faststart(new Blob([new Uint8Array(boxes.flat())]))).arrayBuffer())];
}

test.each([[MDAT], [LONG_MDAT]])("the index goes to the front, and its offsets follow the media", async (mdat) => {
  const chunk = FTYP.length + mdat.length - 4;
  // The index takes 116 bytes whatever its offsets are, so with the short media 20 becomes 136.
  const moved = moov(chunk + moov(0).length);
  expect(await rearranged(FTYP, mdat, moov(chunk), box("free"))).toEqual([FTYP, moved, mdat, box("free")].flat());
});

// The overflow case adds 116 to 0xfffffff0, which no longer fits 32 bits. In the case with a count
// of 2, the "free" box keeps the overrun inside the index, so only the table's own bound can catch
// it.
test.each([
  ["the index is in front", [FTYP, moov(20), MDAT]],
  ["more media follows the index", [FTYP, MDAT, moov(20), MDAT]],
  ["the index runs to the end", [FTYP, MDAT, [...uint32(0), ...moov(20).slice(4)]]],
  ["the index is compressed", [FTYP, MDAT, box("moov", box("cmov", letters("zlib")))]],
  ["it is fragmented", [FTYP, MDAT, moov(20), box("moof")]],
  ["an offset would overflow", [FTYP, MDAT, moov(0xffff_fff0)]],
  ["a table claims more than it holds", [FTYP, MDAT, box("moov", track(stco(20, 2)), box("free", uint32(0)))]],
  ["its boxes don't fill it", [FTYP, MDAT, moov(20), [0]]],
])("a file stays as it is when %s", async (_, boxes) => {
  expect(await rearranged(...boxes)).toEqual(boxes.flat());
});

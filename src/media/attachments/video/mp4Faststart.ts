import { readMp4Boxes, shiftChunkOffsets } from "./mp4Boxes.ts";

/** Moves an MP4's index in front of its media, so that it plays while it downloads. In any doubt the file stays as it is. */
export async function mp4Faststart(blob: Blob): Promise<Blob> {
  try {
    const bytes = await blob.arrayBuffer();
    const view = new DataView(bytes);
    const boxes = readMp4Boxes(view, 0, bytes.byteLength) ?? [];
    const moov = boxes.find(({ type }) => type === "moov");
    const media = boxes.filter(({ type }) => type === "mdat");
    const [first] = media;
    if (!moov || !first || boxes.some(({ type }) => type === "moof")) return blob;
    // Media behind the index would not move with the rest; an index "up to the end" would swallow what follows it.
    if (media.some(({ start }) => start > moov.start) || view.getUint32(moov.start) === 0) return blob;

    const moovEnd = moov.start + moov.size;
    const index = bytes.slice(moov.start, moovEnd);
    const moved = { ...moov, start: 0, body: moov.body - moov.start };
    if (!shiftChunkOffsets(new DataView(index), moved, moov.size)) return blob;
    const parts = [blob.slice(0, first.start), index, blob.slice(first.start, moov.start), blob.slice(moovEnd)];
    return new Blob(parts, { type: blob.type });
  } catch (error) {
    console.warn("[mp4Faststart] Left the video as it was:", error);
    return blob;
  }
}

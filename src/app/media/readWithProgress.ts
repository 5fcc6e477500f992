import type { ProgressListener } from "./cache/mediaDownloads.ts";

const PROGRESS_STEP = 0.01;

/** The whole body of an answer. Tells of its progress where its length is known, a hundred times at most. */
export async function readWithProgress(
  response: Response,
  expectedSize?: number,
  onProgress?: ProgressListener,
): Promise<ArrayBuffer> {
  const total = Number(response.headers.get("Content-Length")) || expectedSize;
  if (!response.body || !total) return response.arrayBuffer();

  const reader = response.body.getReader();
  const chunks: Uint8Array[] = [];
  let received = 0;
  let reported = 0;
  for (let read = await reader.read(); !read.done; read = await reader.read()) {
    chunks.push(read.value);
    received += read.value.length;
    const progress = Math.min(1, received / total);
    if (progress - reported < PROGRESS_STEP) continue;
    reported = progress;
    onProgress?.(progress);
  }

  const bytes = new Uint8Array(received);
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, offset);
    offset += chunk.length;
  }
  return bytes.buffer;
}

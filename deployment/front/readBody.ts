import type { IncomingMessage } from "node:http";

/** The whole body of a request, or nothing when it is larger than allowed. */
export async function readBody(request: IncomingMessage, limit: number): Promise<Buffer | undefined> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    // What comes beyond the limit is read and dropped, so that the sender gets to see the answer.
    if (size <= limit) chunks.push(chunk);
  }
  return size <= limit ? Buffer.concat(chunks) : undefined;
}

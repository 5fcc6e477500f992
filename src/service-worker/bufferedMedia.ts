/** The most that one piece of an answer holds: a player that reads slowly doesn't get the whole file at once. */
const PIECE_BYTES = 256 * 1024;

interface MediaDownload {
  url: string;
  /** Length in bytes. */
  total: number;
  type: string;
  body: ReadableStream<Uint8Array>;
  abort: () => void;
}

/** One download of a whole media file, held in memory; any part of it can be answered while it still arrives. */
export class BufferedMedia {
  readonly url: string;
  readonly total: number;
  readonly abort: () => void;
  failed = false;

  private readonly type: string;
  private readonly bytes: Uint8Array<ArrayBuffer>;
  private received = 0;
  private finished = false;
  private waiting: (() => void)[] = [];

  constructor({ url, total, type, body, abort }: MediaDownload) {
    this.url = url;
    this.total = total;
    this.type = type;
    this.abort = abort;
    this.bytes = new Uint8Array(total);
    void this.fill(body);
  }

  /** The bytes from `start` to `end`, both included, as a partial answer. */
  respond(start: number, end: number): Response {
    let position = start;
    const body = new ReadableStream<Uint8Array>({
      pull: async (controller) => {
        while (position >= this.received && !this.finished && !this.failed) await this.moreBytes();
        if (position > end || position >= this.total) return controller.close();
        if (position >= this.received) return controller.error(new Error("Download failed"));
        const next = Math.min(position + PIECE_BYTES, this.received, end + 1);
        controller.enqueue(this.bytes.slice(position, next));
        position = next;
      },
    });
    return new Response(body, {
      status: 206,
      headers: {
        "Accept-Ranges": "bytes",
        "Content-Type": this.type,
        "Content-Length": String(end - start + 1),
        "Content-Range": `bytes ${start}-${end}/${this.total}`,
      },
    });
  }

  private async fill(body: ReadableStream<Uint8Array>): Promise<void> {
    const reader = body.getReader();
    try {
      for (let next = await reader.read(); !next.done; next = await reader.read()) {
        this.bytes.set(next.value, this.received);
        this.received += next.value.length;
        this.wake();
      }
    } catch {
      // Broken off, or longer than announced: in both cases the file isn't whole.
      this.abort();
    }
    this.finished = this.received === this.total;
    this.failed = !this.finished;
    this.wake();
  }

  private moreBytes(): Promise<void> {
    return new Promise((resolve) => this.waiting.push(resolve));
  }

  private wake(): void {
    for (const resume of this.waiting.splice(0)) resume();
  }
}

import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { reportClientError } from "../../../app/errors/clientErrorReports.ts";

const RESEND_BASE_DELAY_MS = 3000;
const RESEND_MAX_DELAY_MS = 60_000;
const SEND_STUCK_MS = 60_000;

export interface SendJob {
  txnId: string;
  /** One try. It is repeated until it succeeds or is refused. */
  send(turn: Turn): Promise<void>;
  /** Whether it makes no sense ahead of an earlier job, however long that one takes. */
  belongsAfter?(txnId: string): boolean;
}

export interface Turn {
  /** Aborted when the job is taken out of the queue. */
  signal: AbortSignal;
  /** For work that may rightly take long: after a minute of it, later jobs go ahead. */
  longWork<Result>(work: Promise<Result>): Promise<Result>;
}

interface Entry {
  job: SendJob;
  /** "overtaken" is still sending, but holds nobody back. */
  state: "waiting" | "sending" | "overtaken";
  removed: AbortController;
}

/**
 * Sends a room's jobs one at a time, oldest first. A job that fails keeps its place, and the whole room rests before
 * the next try: nothing written later passes it. A job leaves when it is sent, refused or removed.
 */
export class RoomQueue {
  private entries: Entry[] = [];
  private state: "closed" | "ready" | "resting" = "closed";
  private failures = 0;
  private restTimer: ReturnType<typeof setTimeout> | undefined;

  /** "failed" comes with its first try behind it; "earlier" was written before all that is here. */
  add(job: SendJob, as?: "failed" | "earlier"): void {
    const entry: Entry = { job, state: "waiting", removed: new AbortController() };
    if (as === "failed" && this.entries.length === 0) this.rest();
    this.entries = as === "earlier" ? [entry, ...this.entries] : [...this.entries, entry];
    this.advance();
  }

  has(txnId: string): boolean {
    return this.entries.some(({ job }) => job.txnId === txnId);
  }

  remove(txnId: string): void {
    const entry = this.entries.find(({ job }) => job.txnId === txnId);
    if (!entry) return;
    const wasFirst = entry === this.entries[0];
    this.entries = this.entries.filter((other) => other !== entry);
    entry.removed.abort();
    if (wasFirst) this.wake();
    else this.advance();
  }

  /** Nothing is sent before this. */
  open(): void {
    this.state = "ready";
    this.wake();
  }

  close(): void {
    this.state = "closed";
    clearTimeout(this.restTimer);
    for (const { removed } of this.entries.splice(0)) removed.abort();
  }

  /** Ends a rest: there is reason to hope that the next try will do. */
  wake(): void {
    this.failures = 0;
    this.endRest();
  }

  private endRest(): void {
    clearTimeout(this.restTimer);
    if (this.state === "resting") this.state = "ready";
    this.advance();
  }

  private rest(): void {
    if (this.state === "closed") return;
    this.state = "resting";
    clearTimeout(this.restTimer);
    const delay = Math.min(RESEND_MAX_DELAY_MS, RESEND_BASE_DELAY_MS * 2 ** this.failures++);
    // Without a network, its return wakes the queue.
    if (navigator.onLine) this.restTimer = setTimeout(() => this.endRest(), delay);
  }

  private advance(): void {
    if (this.state !== "ready" || this.entries.some(({ state }) => state === "sending")) return;
    const next = this.entries.find(
      ({ job, state }, index) =>
        state === "waiting" && !this.entries.slice(0, index).some((earlier) => job.belongsAfter?.(earlier.job.txnId)),
    );
    if (next) void this.run(next);
  }

  private async run(entry: Entry): Promise<void> {
    const { signal } = entry.removed;
    entry.state = "sending";
    try {
      await entry.job.send({ signal, longWork: (work) => this.letPassDuring(work, entry) });
    } catch (error) {
      if (!signal.aborted && !isRefusal(error)) {
        entry.state = "waiting";
        this.rest();
        return;
      }
    }
    if (!signal.aborted) this.remove(entry.job.txnId);
  }

  private async letPassDuring<Result>(work: Promise<Result>, entry: Entry): Promise<Result> {
    const timer = setTimeout(() => {
      entry.state = "overtaken";
      if (this.entries.length > 1) {
        reportClientError("send-stuck", new Error("A message took over a minute to send; the next went ahead"));
      }
      this.advance();
    }, SEND_STUCK_MS);
    try {
      return await work;
    } finally {
      clearTimeout(timer);
    }
  }
}

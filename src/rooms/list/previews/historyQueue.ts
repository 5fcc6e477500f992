/** Paging back through one room on behalf of the chat list. */
interface HistoryJob {
  /** Without it the row shows no message. */
  urgent: boolean;
  /** When something last happened in the room. */
  activeAt: number;
  run(): Promise<void>;
}

const MAX_PREVIEW_BACKFILLS = 4;
/** Later than any time. */
const URGENT_SCORE = 1e15;

const waiting = new Map<string, HistoryJob>();
let running = 0;

/** Takes the place of a waiting job with the same key. It starts after the rebuild, when all have had their say. */
export function queueHistoryJob(key: string, job: HistoryJob): void {
  waiting.set(key, job);
  queueMicrotask(runHistoryJobs);
}

const scoreOf = ({ urgent, activeAt }: HistoryJob) => (urgent ? URGENT_SCORE : 0) + Math.max(0, activeAt);

function runHistoryJobs(): void {
  while (running < MAX_PREVIEW_BACKFILLS && waiting.size > 0) {
    const [key, job] = [...waiting].reduce((best, next) => (scoreOf(next[1]) > scoreOf(best[1]) ? next : best));
    waiting.delete(key);
    running += 1;
    void job.run().finally(() => {
      running -= 1;
      runHistoryJobs();
    });
  }
}

import type { HighlightRequest } from "./highlightWorker.ts";

const TIME_LIMIT_MS = 3000;
const START_LIMIT_MS = 30_000;

let worker: Worker | undefined;
let queue: Promise<unknown> = Promise.resolve();

/**
 * Code as coloured markup. Nothing for an unknown language, for code that takes too long, and while the highlighter can't
 * be loaded: the code then stays plain. A request that is no longer wanted when its turn comes is skipped.
 */
export function highlightCode(code: string, language: string, isWanted = () => true): Promise<string | undefined> {
  const coloured = queue.then(() => (isWanted() ? ask({ code, language: language.toLowerCase() }) : undefined));
  queue = coloured;
  return coloured;
}

async function ask(request: HighlightRequest): Promise<string | undefined> {
  try {
    if (!worker) {
      worker = new Worker(new URL("./highlightWorker.ts", import.meta.url), { type: "module" });
      await nextAnswer(worker, START_LIMIT_MS);
    }
    worker.postMessage(request, []);
    const answer = await nextAnswer(worker, TIME_LIMIT_MS);
    return typeof answer === "string" ? answer : undefined;
  } catch {
    // Plain code reads well enough. The next request starts a new worker.
    worker?.terminate();
    worker = undefined;
    return undefined;
  }
}

function nextAnswer(from: Worker, limitMs: number): Promise<unknown> {
  const over = new AbortController();
  const { signal } = over;
  let timer: number | undefined;
  return new Promise((resolve, reject) => {
    timer = window.setTimeout(reject, limitMs);
    from.addEventListener("message", ({ data }) => resolve(data), { signal });
    from.addEventListener("error", reject, { signal });
  }).finally(() => {
    clearTimeout(timer);
    over.abort();
  });
}

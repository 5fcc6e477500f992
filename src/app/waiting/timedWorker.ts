const TIME_LIMIT_MS = 3000;
const START_LIMIT_MS = 30_000;

type Ask<Request> = (request: Request, isWanted?: () => boolean) => Promise<string | undefined>;

/**
 * For work on somebody's text that may never end. The worker sends one message when it is ready, and one for each
 * request. There is no answer when it gives no text, takes too long or can't be loaded. A request that is no longer
 * wanted when its turn comes is skipped.
 */
export function timedWorker<Request>(start: () => Worker): Ask<Request> {
  let worker: Worker | undefined;
  let queue: Promise<unknown> = Promise.resolve();

  async function ask(request: Request): Promise<string | undefined> {
    try {
      if (!worker) {
        worker = start();
        await nextAnswer(worker, START_LIMIT_MS);
      }
      worker.postMessage(request, []);
      const answer = await nextAnswer(worker, TIME_LIMIT_MS);
      return typeof answer === "string" ? answer : undefined;
    } catch {
      // The caller shows the plain text. The next request starts a new worker.
      worker?.terminate();
      worker = undefined;
      return undefined;
    }
  }

  return (request, isWanted = () => true) => {
    const answer = queue.then(() => (isWanted() ? ask(request) : undefined));
    queue = answer;
    return answer;
  };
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

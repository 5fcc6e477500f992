type InTurn = <Result>(job: () => Promise<Result>) => Promise<Result>;

/** Lets a few jobs run at the same time. The others begin in the order in which they came, or the newest first. */
export function fewAtATime(atOnce: number, newestFirst = false): InTurn {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async (job) => {
    if (running < atOnce) running += 1;
    else await new Promise<void>((begin) => waiting.push(begin));
    try {
      return await job();
    } finally {
      const next = newestFirst ? waiting.pop() : waiting.shift();
      if (next) next();
      else running -= 1;
    }
  };
}

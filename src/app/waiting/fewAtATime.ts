type InTurn = <Result>(job: () => Promise<Result>) => Promise<Result>;

/** Lets a few jobs run at the same time. The others wait, and begin in the order in which they came. */
export function fewAtATime(atOnce: number): InTurn {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async (job) => {
    if (running < atOnce) running += 1;
    else await new Promise<void>((begin) => waiting.push(begin));
    try {
      return await job();
    } finally {
      // Whoever waits longest takes over the place.
      const next = waiting.shift();
      if (next) next();
      else running -= 1;
    }
  };
}

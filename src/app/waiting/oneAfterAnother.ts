export type InTurn = <Result>(key: string, job: () => Promise<Result>) => Promise<Result>;

/** A queue for each key: a job begins when the earlier ones of its key have ended, however they ended. */
export function oneAfterAnother(): InTurn {
  const lastJobs = new Map<string, Promise<unknown>>();
  return async (key, job) => {
    const own = (lastJobs.get(key) ?? Promise.resolve()).then(job, job);
    lastJobs.set(key, own);
    try {
      return await own;
    } finally {
      if (lastJobs.get(key) === own) lastJobs.delete(key);
    }
  };
}

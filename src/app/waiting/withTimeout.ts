/** Waits for an operation, or fails after a while, naming what took so long. */
export async function withTimeout<Result>(
  operation: PromiseLike<Result>,
  milliseconds: number,
  label: string,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expiry = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} took over ${milliseconds / 1000}s`)), milliseconds);
  });
  try {
    return await Promise.race([operation, expiry]);
  } finally {
    clearTimeout(timer);
  }
}

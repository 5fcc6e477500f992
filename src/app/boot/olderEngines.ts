/*
 * What the Matrix SDK takes for granted and the oldest browsers that the app supports don't have yet.
 * Imported before anything that loads the SDK.
 */
export function withResolvers<Result>(): PromiseWithResolvers<Result> {
  let resolve!: PromiseWithResolvers<Result>["resolve"];
  let reject!: PromiseWithResolvers<Result>["reject"];
  const promise = new Promise<Result>((takeResolve, takeReject) => {
    resolve = takeResolve;
    reject = takeReject;
  });
  return { promise, resolve, reject };
}

Promise.withResolvers ??= withResolvers;

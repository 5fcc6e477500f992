/*
 * What the app and the Matrix SDK take for granted and the oldest supported browsers don't have yet.
 * Imported before anything that uses it.
 */
function withResolvers<Result>(): PromiseWithResolvers<Result> {
  let resolve!: PromiseWithResolvers<Result>["resolve"];
  let reject!: PromiseWithResolvers<Result>["reject"];
  const promise = new Promise<Result>((takeResolve, takeReject) => {
    resolve = takeResolve;
    reject = takeReject;
  });
  return { promise, resolve, reject };
}

Promise.withResolvers ??= withResolvers;

URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base));
  } catch {
    return false;
  }
};

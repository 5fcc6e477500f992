import type { ICreateClientOpts, MatrixClient } from "matrix-js-sdk";
import { loadOptional } from "../../waiting/loadOptional.ts";

const loadCreateClient = async () => (await import("matrix-js-sdk")).createClient;

/** A client that only makes requests. The Matrix library comes with the first: no page to sign in on waits for it. */
export async function createRequestClient(options: ICreateClientOpts): Promise<MatrixClient> {
  const createClient = await loadOptional(loadCreateClient).catch(async (failure: unknown) => {
    // Without the server a new page would be the browser's error page; this one can say what is wrong.
    if (!(await siteAnswers())) throw failure;
    // The server has a new release, and the script comes with a new page only.
    return await loadCreateClient();
  });
  return createClient(options);
}

async function siteAnswers(): Promise<boolean> {
  try {
    return (await fetch("/", { method: "HEAD", cache: "no-store" })).ok;
  } catch {
    return false;
  }
}

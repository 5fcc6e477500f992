import type { ICreateClientOpts, MatrixClient } from "matrix-js-sdk";
import { loadWanted } from "../../waiting/loadWanted.ts";

/** A client that only makes requests. The Matrix library comes with the first: no page to sign in on waits for it. */
export async function createRequestClient(options: ICreateClientOpts): Promise<MatrixClient> {
  const createClient = await loadWanted(async () => (await import("matrix-js-sdk")).createClient);
  return createClient(options);
}

import type { ICreateClientOpts, MatrixClient } from "matrix-js-sdk";
import { loadOptional } from "../../waiting/loadOptional.ts";

const loadCreateClient = async () => (await import("matrix-js-sdk")).createClient;

/** A client that only makes requests. The Matrix library comes with the first: no page to sign in on waits for it. */
export async function createRequestClient(options: ICreateClientOpts): Promise<MatrixClient> {
  // Offline the page says so. Otherwise the server has a new release, and the script comes with a new page only.
  const createClient = await (navigator.onLine ? loadCreateClient() : loadOptional(loadCreateClient));
  return createClient(options);
}

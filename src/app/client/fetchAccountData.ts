import { HTTPError, type MatrixClient, Method } from "matrix-js-sdk";

/**
 * A record of the user's account as the server has it now, past the client's copy, which another device starting at the
 * same time would be ahead of. Nothing when the account has none.
 */
export async function fetchAccountData<Content = Record<string, unknown>>(
  client: MatrixClient,
  type: string,
): Promise<Content | undefined> {
  const path = `/user/${encodeURIComponent(client.getSafeUserId())}/account_data/${type}`;
  try {
    return await client.http.authedRequest<Content>(Method.Get, path);
  } catch (error) {
    if (error instanceof HTTPError && error.httpStatus === 404) return undefined;
    throw error;
  }
}

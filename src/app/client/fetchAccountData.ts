import { MatrixError, type MatrixClient, Method } from "matrix-js-sdk";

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
    // Only in the homeserver's own words: to whoever changes the record, it would be empty, and all that it holds be lost.
    if (error instanceof MatrixError && error.errcode === "M_NOT_FOUND") return undefined;
    throw error;
  }
}

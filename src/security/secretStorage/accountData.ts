import { Method, type MatrixClient } from "matrix-js-sdk";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { pause } from "../../app/waiting/pause.ts";

/*
 * The account's stored data, straight from the server and without waiting for a sync: the copy in the client may be
 * hours old, and a decision about somebody's only key must not rest on it.
 */

const ATTEMPTS = 4;
const FIRST_WAIT_MS = 500;

function pathOf(client: MatrixClient, type: string): string {
  return `/user/${encodeURIComponent(client.getSafeUserId())}/account_data/${encodeURIComponent(type)}`;
}

/** Nothing when the account has no such data, or only what is left of deleted data. */
export async function readAccountData(
  client: MatrixClient,
  type: string,
): Promise<Record<string, unknown> | undefined> {
  try {
    const content: unknown = await repeatPassing(() => client.http.authedRequest(Method.Get, pathOf(client, type)));
    return isRecord(content) && Object.keys(content).length > 0 ? content : undefined;
  } catch (error) {
    if (isRecord(error) && error.errcode === "M_NOT_FOUND") return undefined;
    throw error;
  }
}

export async function writeAccountData(
  client: MatrixClient,
  type: string,
  content: Record<string, unknown>,
): Promise<void> {
  await repeatPassing(() => client.http.authedRequest(Method.Put, pathOf(client, type), undefined, content));
}

/** Tries a request again for a few seconds while the connection or the server is in trouble. */
export async function repeatPassing<Result>(request: () => Promise<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await request();
    } catch (error) {
      if (attempt === ATTEMPTS || !isPassingFailure(error)) throw error;
      await pause(FIRST_WAIT_MS * 2 ** (attempt - 1));
    }
  }
}

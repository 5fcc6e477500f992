import { Method, type MatrixClient } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";

/*
 * The account's stored data, straight from the server and without waiting for a sync: the copy in the client may be
 * hours old, and a decision about somebody's only key must not rest on it.
 */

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

import { ClientPrefix, type MatrixClient, Method } from "matrix-js-sdk";
import type { KeyBackupInfo } from "matrix-js-sdk/lib/crypto-api/keybackup.js";
import { isRecord } from "../../app/values/isRecord.ts";

/** A backup as the server describes it. */
export type BackupInfo = KeyBackupInfo & { version: string };

const isBackupInfo = (value: unknown): value is BackupInfo =>
  isRecord(value) && typeof value.version === "string" && typeof value.algorithm === "string";

/**
 * The account's current key backup; nothing only when the server says that there is none. Everything else fails: a
 * lost connection that reads as "no backup" would have a new one replace the real one. The SDK's own look-up does
 * just that, and keeps its answer.
 */
export async function fetchBackupInfo(client: MatrixClient): Promise<BackupInfo | undefined> {
  let answer: unknown;
  try {
    answer = await client.http.authedRequest(Method.Get, "/room_keys/version", undefined, undefined, {
      prefix: ClientPrefix.V3,
    });
  } catch (error) {
    if (isRecord(error) && error.httpStatus === 404 && error.errcode === "M_NOT_FOUND") return undefined;
    throw error;
  }
  if (!isBackupInfo(answer)) throw new Error("The server's answer about the key backup can't be read");
  return answer;
}

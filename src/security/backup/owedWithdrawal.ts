import { ClientEvent, type MatrixClient, SyncState } from "matrix-js-sdk";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { dropOldKeys } from "../secretStorage/moveSecrets.ts";
import { readStoredSecrets } from "../secretStorage/secretStorage.ts";
import { fetchBackupInfo } from "./fetchBackupInfo.ts";
import { keysOfBackup } from "./opensBackup.ts";

/** The old codes that a new one replaces. Kept on the device until the server has let go of them. */
interface Withdrawal {
  newKeyId: string;
  oldKeyIds: string[];
  /** The backup that was given up with them. */
  oldVersion?: string;
}

let lastChange: Promise<unknown> = Promise.resolve();

/** A withdrawal must not judge a change of the code that is only half made, nor two changes each other. */
export function changeCodeInTurn<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = lastChange.then(change);
  lastChange = result.catch(() => undefined);
  return result;
}

function readWithdrawal(userId: string): Withdrawal | undefined {
  const kept = readKeptData("owedWithdrawal", userId);
  if (!isRecord(kept) || typeof kept.newKeyId !== "string" || !Array.isArray(kept.oldKeyIds)) return undefined;
  return {
    newKeyId: kept.newKeyId,
    oldKeyIds: kept.oldKeyIds.filter((id) => typeof id === "string"),
    oldVersion: typeof kept.oldVersion === "string" ? kept.oldVersion : undefined,
  };
}

export const oweWithdrawal = (userId: string, owed: Withdrawal): void => writeKeptData("owedWithdrawal", userId, owed);

/** Whether an earlier password or code may still open the history. */
export const owesWithdrawal = (userId: string): boolean => readWithdrawal(userId) !== undefined;

/** Answers whether nothing is owed any more. */
export async function withdraw(
  client: MatrixClient,
  { newKeyId, oldKeyIds, oldVersion }: Withdrawal,
): Promise<boolean> {
  try {
    const [stored, backup] = await Promise.all([readStoredSecrets(client), fetchBackupInfo(client)]);
    // Otherwise the change broke off earlier or was overtaken, and an old code may be the only one that works.
    if (backup && stored.defaultKeyId === newKeyId && keysOfBackup(stored, backup).includes(newKeyId)) {
      await dropOldKeys(client, oldKeyIds);
      if (oldVersion) await client.getCrypto()?.deleteKeyBackupVersion(oldVersion).catch(unlessGone);
    }
    writeKeptData("owedWithdrawal", client.getUserId(), null);
    return true;
  } catch (error) {
    console.warn("[Backup] The old backup code is not withdrawn yet; that follows when the server is back:", error);
    return false;
  }
}

function unlessGone(error: unknown): void {
  if (!isRecord(error) || error.errcode !== "M_NOT_FOUND") throw error;
}

export function payOwedWithdrawal(client: MatrixClient): Promise<boolean> {
  return changeCodeInTurn(async () => {
    const owed = readWithdrawal(client.getSafeUserId());
    return !owed || (await withdraw(client, owed));
  });
}

/** Pays what is owed now, and after every sync that finds something owed. */
export function watchOwedWithdrawal(client: MatrixClient): void {
  let paying = false;
  async function pay(): Promise<void> {
    if (paying || !owesWithdrawal(client.getSafeUserId())) return;
    paying = true;
    await payOwedWithdrawal(client);
    paying = false;
  }
  client.on(ClientEvent.Sync, (state) => state === SyncState.Syncing && void pay());
  void pay();
}

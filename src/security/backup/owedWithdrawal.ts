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

/** Whether an earlier password or code may still open the history. */
export const owesWithdrawal = (userId: string): boolean => readWithdrawal(userId) !== undefined;

/** Answers whether that is done. If not, it stays owed. */
export function withdraw(client: MatrixClient, withdrawal: Withdrawal): Promise<boolean> {
  const userId = client.getSafeUserId();
  // The keys of an earlier debt are among the old ones; its backup is not.
  const owed = { ...withdrawal, oldVersion: withdrawal.oldVersion ?? readWithdrawal(userId)?.oldVersion };
  writeKeptData("owedWithdrawal", userId, owed);
  return pay(client, owed);
}

async function pay(client: MatrixClient, { newKeyId, oldKeyIds, oldVersion }: Withdrawal): Promise<boolean> {
  try {
    const [stored, backup] = await Promise.all([readStoredSecrets(client), fetchBackupInfo(client)]);
    // Otherwise the change was overtaken, and an old code may be the only one that works.
    if (backup && keysOfBackup(stored, backup).includes(newKeyId)) {
      // A key that another device was only adding then may be the account's by now.
      await dropOldKeys(
        client,
        oldKeyIds.filter((id) => id !== stored.defaultKeyId),
      );
      if (oldVersion && oldVersion !== backup.version) {
        await client.getCrypto()?.deleteKeyBackupVersion(oldVersion).catch(unlessGone);
      }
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
    return !owed || (await pay(client, owed));
  });
}

/** Pays what is owed now, and after every sync that finds something owed. */
export function watchOwedWithdrawal(client: MatrixClient): void {
  let paying = false;
  async function payOnce(): Promise<void> {
    if (paying || !owesWithdrawal(client.getSafeUserId())) return;
    paying = true;
    await payOwedWithdrawal(client);
    paying = false;
  }
  client.on(ClientEvent.Sync, (state) => state === SyncState.Syncing && void payOnce());
  void payOnce();
}

import { listUnsentIds, readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "./unsentRecords.ts";

/** Of a message that the user deleted while it may have been on its way: a later page must still take it back. */
export function saveWithdrawal(userId: string, txnId: string, roomId: string): void {
  writeUnsentRecord("wyndlark_withdrawn", userId, txnId, roomId);
}

export function removeWithdrawal(userId: string, txnId: string): void {
  removeUnsentRecord("wyndlark_withdrawn", userId, txnId);
}

export function readWithdrawals(userId: string): { txnId: string; roomId: string }[] {
  return listUnsentIds(userId, "wyndlark_withdrawn").flatMap((txnId) => {
    const roomId = readUnsentRecord("wyndlark_withdrawn", userId, txnId);
    return typeof roomId === "string" ? { txnId, roomId } : [];
  });
}

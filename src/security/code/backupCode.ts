import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { sealText, unsealText } from "../sealKey.ts";
import { backupCodeKeys } from "./backupCodeNames.ts";

/*
 * The code of a backup that the app made on its own: its user has never seen it, so this device holds the only copy
 * until it is saved somewhere. Beside it lie the two marks that time the offer to save it.
 */

interface SealedBackupCode {
  sealed: string;
  /** The user has confirmed having saved the code. */
  saved: boolean;
}

const DAY = 24 * 3600 * 1000;

function readRecord(userId: string): SealedBackupCode | null {
  const value = deviceStorage.readJSON(backupCodeKeys(userId).code);
  if (!isRecord(value) || typeof value.sealed !== "string") return null;
  return { sealed: value.sealed, saved: value.saved === true };
}

function writeRecord(userId: string, record: SealedBackupCode): boolean {
  return deviceStorage.writeJSON(backupCodeKeys(userId).code, record);
}

/** False when this device can't keep the code: the user must then save it by hand. */
export async function keepBackupCodeSealed(userId: string, code: string): Promise<boolean> {
  const sealed = await sealText(userId, code);
  return sealed !== null && writeRecord(userId, { sealed, saved: false });
}

export async function readBackupCode(userId: string): Promise<{ code: string; saved: boolean } | null> {
  const record = readRecord(userId);
  if (!record) return null;
  const code = await unsealText(userId, record.sealed);
  return code === null ? null : { code, saved: record.saved };
}

export function hasUnsavedBackupCode(userId: string): boolean {
  return readRecord(userId)?.saved === false;
}

export function markBackupCodeSaved(userId: string): void {
  const record = readRecord(userId);
  if (record) writeRecord(userId, { ...record, saved: true });
}

/** For a code that opens nothing any more. The marks of the offer stay. */
export function forgetBackupCode(userId: string): void {
  deviceStorage.remove(backupCodeKeys(userId).code);
}

export function forgetBackupCodeRecords(userId: string): void {
  deviceStorage.remove(...Object.values(backupCodeKeys(userId)));
}

export function markFirstMessageSent(userId: string): void {
  const { firstMessage } = backupCodeKeys(userId);
  if (deviceStorage.read(firstMessage) === null) deviceStorage.write(firstMessage, String(Date.now()));
}

export function hasSentFirstMessage(userId: string): boolean {
  return Boolean(deviceStorage.read(backupCodeKeys(userId).firstMessage));
}

export function snoozeBackupOffer(userId: string, days: number): void {
  deviceStorage.write(backupCodeKeys(userId).offerSnoozed, String(Date.now() + days * DAY));
}

export function isBackupOfferSnoozed(userId: string): boolean {
  return Number(deviceStorage.read(backupCodeKeys(userId).offerSnoozed) ?? 0) > Date.now();
}

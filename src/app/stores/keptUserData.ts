import { forgetBackupCodeRecords } from "../../security/code/backupCode.ts";
import { deleteSealKey } from "../../security/sealKey.ts";
import { isNativeApp } from "../platform.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { appStorage } from "../storage/appStorage.ts";
import { deviceStorage } from "../storage/quietStorage.ts";
import { nativePendingReadKey, pendingReadKey } from "./rooms/pendingReadKeys.ts";

/** What screens keep on the device, so that the next start can show it before the server answers. */
export const KEPT_DATA_KINDS = [
  "agents",
  "profile",
  "devices",
  "chats",
  "linkCards",
  "onboarding",
  "passedCards",
] as const;
export type KeptDataKind = (typeof KEPT_DATA_KINDS)[number];

export const keptDataKey = (kind: KeptDataKind, userId: string): string => `wyndlark.kept.${kind}.${userId}`;

export function readKeptData(kind: KeptDataKind, userId: string | null | undefined): unknown {
  return userId ? (deviceStorage.readJSON(keptDataKey(kind, userId)) ?? undefined) : undefined;
}

/** Drops what comes in late for a user who has signed out. */
export function writeKeptData(kind: KeptDataKind, userId: string | null | undefined, data: unknown): void {
  if (!userId || userId !== useSessionStore.getState().userId) return;
  deviceStorage.writeJSON(keptDataKey(kind, userId), data);
}

interface ForgetOptions {
  /** For a session that the server ended: the code may be the only way back to the user's history. */
  keepBackupCode?: boolean;
}

/** Answers whether everything is gone; if not, it has to be called again. */
export async function forgetKeptUserData(
  userId: string | null | undefined,
  { keepBackupCode = false }: ForgetOptions = {},
): Promise<boolean> {
  if (!userId) return true;
  deviceStorage.remove(...KEPT_DATA_KINDS.map((kind) => keptDataKey(kind, userId)));
  if (!keepBackupCode) forgetBackupCodeRecords(userId);
  deviceStorage.remove(pendingReadKey(userId));
  if (isNativeApp()) appStorage.remove(nativePendingReadKey(userId)).catch(() => undefined);
  return keepBackupCode || deleteSealKey(userId);
}

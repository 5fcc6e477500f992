import { useSessionStore } from "../session/sessionStore.ts";
import { deviceStorage } from "./quietStorage.ts";

/** What screens keep on the device, so that the next start can show it before the server answers. */
export const KEPT_COPY_KINDS = ["agents", "profile", "devices", "chats", "waiting", "folders", "linkCards"] as const;

/** Beside the copies, notes that exist nowhere else. */
export const KEPT_DATA_KINDS = [
  ...KEPT_COPY_KINDS,
  "onboarding",
  "passedCards",
  "owedWithdrawal",
  "typedKeyId",
  "backupVersion",
  "callLeftBehind",
  "roomsHaveHoles",
] as const;
type KeptDataKind = (typeof KEPT_DATA_KINDS)[number];

export const keptDataKey = (kind: KeptDataKind, userId: string): string => `wyndlark.kept.${kind}.${userId}`;

export function readKeptData(kind: KeptDataKind, userId: string | null | undefined): unknown {
  return userId ? (deviceStorage.readJSON(keptDataKey(kind, userId)) ?? undefined) : undefined;
}

/** Drops what comes in late for a user who has signed out. */
export function writeKeptData(kind: KeptDataKind, userId: string | null | undefined, data: unknown): void {
  if (!userId || userId !== useSessionStore.getState().userId) return;
  deviceStorage.writeJSON(keptDataKey(kind, userId), data);
}

export function forgetKeptUserData(userId: string | null | undefined): void {
  if (userId) deviceStorage.remove(...KEPT_DATA_KINDS.map((kind) => keptDataKey(kind, userId)));
}

import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { deleteSealKey } from "../sealKey.ts";
import { forgetBackupCodeRecords } from "./backupCode.ts";
import { backupCodeKeys } from "./backupCodeNames.ts";

/** The user's backup code, and the key to all that was sealed for them. Answers whether both are gone. */
export function forgetSealedSecrets(userId: string): Promise<boolean> {
  forgetBackupCodeRecords(userId);
  return deleteSealKey(userId);
}

/** A backup code waits for its user to come back, but only until the device is somebody else's. */
export function forgetOthersBackupCode(userId: string): void {
  const prefix = backupCodeKeys("").code;
  for (const key of deviceStorage.keys()) {
    if (key.startsWith(prefix) && key !== prefix + userId) void forgetSealedSecrets(key.slice(prefix.length));
  }
}

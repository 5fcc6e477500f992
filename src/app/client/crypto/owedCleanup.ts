import { deviceStorage, tabStorage } from "../../storage/quietStorage.ts";
import { deleteMatrixDatabases } from "../wipeDatabases.ts";

/** Left behind by a sign-out that couldn't delete the crypto store in time ("true"), or by a start that met a foreign one. */
export const CRYPTO_CLEANUP_KEY = "crypto_cleanup_needed";

/** The store that lies here isn't this device's. The next start deletes it before anything has it open. */
export function oweCryptoCleanup(deviceId: string): void {
  deviceStorage.write(CRYPTO_CLEANUP_KEY, deviceId);
}

/**
 * Deletes the crypto store of a former session. A device that has run here before has its own store by now: the mark
 * of an old sign-out, found in a tab that comes back late, must not cost it its keys.
 */
export async function payCryptoCleanup(deviceId: string, isNewHere: boolean): Promise<void> {
  const marks = [tabStorage.read(CRYPTO_CLEANUP_KEY), deviceStorage.read(CRYPTO_CLEANUP_KEY)];
  if (marks.includes(deviceId) || (isNewHere && marks.includes("true"))) await deleteMatrixDatabases();
  tabStorage.remove(CRYPTO_CLEANUP_KEY);
  deviceStorage.remove(CRYPTO_CLEANUP_KEY);
}

import type { MatrixClient } from "matrix-js-sdk";
import { getSskStorageInfo, retrieveSskFromBrowser } from "../rememberedKey.ts";
import { verifyDeviceWithSecretStorageKey } from "./verifyDevice.ts";

/** Loads the history with the key remembered on this device. Never fails; false without the backup password. */
export async function attemptAutoVerifyWithStoredSSK(
  client: MatrixClient,
  userId: string,
  homeserver: string,
  password?: string,
): Promise<boolean> {
  if (!password || !getSskStorageInfo(userId, homeserver).hasSSK) return false;
  try {
    const recoveryKey = await retrieveSskFromBrowser(userId, password, homeserver);
    if (!recoveryKey) return false;
    await verifyDeviceWithSecretStorageKey(client, recoveryKey);
    return true;
  } catch (error) {
    console.warn("[Backup] The remembered key did not open the history:", error);
    return false;
  }
}

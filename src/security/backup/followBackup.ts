import type { MatrixClient } from "matrix-js-sdk";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { forgetWhatIsBackedUp } from "../cryptoMachine.ts";

/** Beside the kept one, which a full storage may refuse. */
const followed = new WeakMap<MatrixClient, Promise<unknown>>();

/**
 * A key is marked as backed up, but not in which backup, and the SDK takes the marks off only when it sees one backup
 * give way to the next. After a change while the app was closed, the new one would never get the earlier keys.
 * Where this finds another backup than before, it leaves the backing up switched off.
 */
export async function followBackup(client: MatrixClient, version: string): Promise<void> {
  const kept = () => readKeptData("backupVersion", client.getUserId());
  const before = followed.get(client)?.catch(kept) ?? Promise.resolve(kept());
  const now = before.then(async (known) => {
    if (known === version) return version;
    await forgetWhatIsBackedUp(client);
    writeKeptData("backupVersion", client.getUserId(), version);
    return version;
  });
  followed.set(client, now);
  await now;
}

import {
  type AccountDataEvents,
  ClientEvent,
  type MatrixClient,
  MatrixEvent,
  retryNetworkOperation,
  SyncState,
} from "matrix-js-sdk";
import { oneAfterAnother } from "../waiting/oneAfterAnother.ts";
import { fetchAccountData } from "./fetchAccountData.ts";

type Changeable = Parameters<MatrixClient["setAccountData"]>[0];

/** As many as the library makes to write it: half a minute. */
const WRITE_TRIES = 5;

const inTurn = oneAfterAnother();

/**
 * Changes one record of the user's account. Changes of the same record wait for each other, so that none is written over
 * an older copy. `change` gets the server's content (empty when there is none) and gives the new one, or nothing to leave
 * it as it is. Settles when the change has come back from the server.
 */
export async function changeAccountData<Type extends Changeable>(
  client: MatrixClient,
  type: Type,
  change: (content: AccountDataEvents[Type] | Record<string, never>) => AccountDataEvents[Type] | undefined,
): Promise<void> {
  await inTurn(type, async () => {
    // After an outage this device may not know yet what others have changed meanwhile.
    const fetchHeld = () => fetchAccountData<AccountDataEvents[Type]>(client, type);
    const content = change((await retryNetworkOperation(WRITE_TRIES, fetchHeld)) ?? {});
    if (content) await write(client, type, content);
  });
}

/** The library waits until the record comes back. A client that has made way for another tab's would wait for ever. */
async function write<Type extends Changeable>(
  client: MatrixClient,
  type: Type,
  content: AccountDataEvents[Type],
): Promise<void> {
  const onSync = (state: SyncState) => {
    if (state === SyncState.Stopped) client.emit(ClientEvent.AccountData, new MatrixEvent({ type, content }));
  };
  client.on(ClientEvent.Sync, onSync);
  await client.setAccountData(type, content).finally(() => client.off(ClientEvent.Sync, onSync));
}

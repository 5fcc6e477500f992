import type { AccountDataEvents, MatrixClient } from "matrix-js-sdk";
import { oneAfterAnother } from "../waiting/oneAfterAnother.ts";

type Changeable = Parameters<MatrixClient["setAccountData"]>[0];

const inTurn = oneAfterAnother();

/**
 * Changes one record of the user's account. Changes of the same record wait for each other, so that none is written over
 * an older copy. `change` gets the current content (empty when there is none) and gives the new one, or nothing to leave
 * it as it is. Settles when the change has come back from the server.
 */
export async function changeAccountData<Type extends Changeable>(
  client: MatrixClient,
  type: Type,
  change: (content: AccountDataEvents[Type] | Record<string, never>) => AccountDataEvents[Type] | undefined,
): Promise<void> {
  await inTurn(type, async () => {
    const content = change(client.getAccountData(type)?.getContent<AccountDataEvents[Type]>() ?? {});
    if (content) await client.setAccountData(type, content);
  });
}

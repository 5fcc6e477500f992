import { EventType } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { nextClient } from "../../app/client/sending/clientFor.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { readIgnoredUsers } from "../../model/people/ignoredUsers.ts";

/** Blocks or unblocks one person. The list is written whole, so it must be the server's: the kept copy may lack names. */
export async function setUserIgnored(userId: string, ignored: boolean): Promise<void> {
  const client = await nextClient();
  await waitForInitialSync(client);
  await changeAccountData(client, EventType.IgnoredUserList, (content) => {
    const blocked = readIgnoredUsers(content);
    if (blocked.includes(userId) === ignored) return undefined;
    const next = ignored ? [...blocked, userId] : blocked.filter((other) => other !== userId);
    return { ignored_users: Object.fromEntries(next.map((id) => [id, {}])) };
  });
}

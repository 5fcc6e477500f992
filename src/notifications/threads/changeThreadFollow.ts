import type { MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";
import {
  getThreadFollow,
  THREAD_FOLLOWS_EVENT_TYPE,
  type ThreadFollowChoice,
} from "../../model/threads/unread/threadFollows.ts";

export async function setThreadFollow(client: MatrixClient, rootId: string, choice: ThreadFollowChoice): Promise<void> {
  await waitForInitialSync(client);
  await changeAccountData(client, THREAD_FOLLOWS_EVENT_TYPE, (follows) => ({ ...follows, [rootId]: choice }));
}

/** Who answers in a thread that they had stopped following, follows it by the usual rule again. The answer doesn't wait for this. */
export function refollowThreadOnReply(client: MatrixClient, rootId: string): void {
  refollow(client, rootId).catch((error: unknown) => console.warn("[ThreadRules] Couldn't follow again:", error));
}

async function refollow(client: MatrixClient, rootId: string): Promise<void> {
  // What waited to be sent goes out before the first sync, when the choices known here can be old.
  await waitForInitialSync(client);
  if (getThreadFollow(client, rootId) !== "off") return;
  await changeAccountData(client, THREAD_FOLLOWS_EVENT_TYPE, (follows) => withoutKey(follows, rootId));
}

import { type MatrixClient, type MatrixEvent, PushRuleKind } from "matrix-js-sdk";
import { threadRootOfContent } from "../threads/threadReplies.ts";
import { mutingRules, notifiesOfAll } from "../threads/unread/notifyLevel.ts";
import { getThreadFollows } from "../threads/unread/threadFollows.ts";
import { ALERT_FIELD, QUIET_FIELD, THREAD_FOR_FIELD } from "./alertFields.ts";

/** Whether an event alerts the user, by the sender's fields and the user's own choices. Null leaves it to the push rules. */
export function decideAlert(
  client: MatrixClient,
  event: MatrixEvent,
  me: string,
  joinedCount: number,
  inThreadFn?: (rootId: string) => boolean,
): boolean | null {
  const content: Record<string, unknown> = event.getWireContent();
  const { [ALERT_FIELD]: alerted, [QUIET_FIELD]: quiet, [THREAD_FOR_FIELD]: followers } = content;
  if (typeof alerted === "string" && alerted.split(" ").includes(me)) return true;
  const roomId = event.getRoomId() ?? "";
  // Another app's mute comes before all choices about threads, on the server too.
  if (mutingRules(client, roomId).some(({ kind }) => kind === PushRuleKind.Override)) return false;
  if (notifiesOfAll(client, roomId)) return true;

  const rootId = threadRootOfContent(content);
  const choice = rootId && getThreadFollows(client)[rootId];
  if (choice === "on" || choice === "off") return choice === "on";
  // As the server's own pattern reads it.
  if (typeof followers === "string" && followers.includes(me)) return true;
  if (quiet === "routine" || quiet === "1") return false;

  if (!rootId || joinedCount <= 2) return null;
  return typeof followers === "string" ? false : (inThreadFn?.(rootId) ?? null);
}

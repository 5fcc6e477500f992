import { type MatrixClient, PushRuleActionName, PushRuleKind } from "matrix-js-sdk";
import { isMuted, mutingRules } from "../model/threads/unread/notifyLevel.ts";

/** Settles when the client holds the result. Whichever app has muted the chat, it is loud again afterwards. */
export async function setMuted(client: MatrixClient, roomId: string, muted: boolean): Promise<void> {
  if (muted === isMuted(client, roomId)) return;
  if (muted) {
    const kind = PushRuleKind.RoomSpecific;
    await client.addPushRule("global", kind, roomId, { actions: [PushRuleActionName.DontNotify] });
    // One that another app has switched off stays so when it is written again.
    await client.setPushRuleEnabled("global", kind, roomId, true);
  } else {
    for (const { kind, id } of mutingRules(client, roomId)) await client.deletePushRule("global", kind, id);
  }
  await client.getPushRules();
}

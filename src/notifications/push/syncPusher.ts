/*
 * Makes the homeserver's list of pushers match what this device wants. syncPusher puts the wishes
 * in a queue, and bringInLine carries one out: it removes this device's outdated pushers, then
 * registers the current token unless a fitting pusher is there.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { Push, type PushToken } from "../../app/native/plugins.ts";
import { IS_IOS } from "../../app/platform.ts";
import { latestOf } from "../../app/waiting/latest.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { translate } from "../../text/translate.ts";
import { ensureCallPushRules } from "../rules/callRules.ts";
import { nativePushState, PUSH_GATEWAY_URL, pushAppIdFor } from "./nativePushState.ts";
import { PUSH_APP_ID_ANDROID_EMAS } from "./pushAppIds.ts";
import { isRegistered, type PusherFacts, pushersOfDevice, wantedPusher } from "./wantedPusher.ts";

/**
 * Shared by all calls, whichever client they come with, since order and overtaking have to hold
 * between them.
 */
const inTurn = oneAfterAnother();
const wishes = latestOf();

/**
 * Has the homeserver push this device's notifications, or stop that. One wish after the other, and one that a newer has
 * overtaken is dropped: an answer that comes late can't bring back what was switched off.
 */
export async function syncPusher(
  client: MatrixClient,
  enabled: boolean,
  token?: string,
  service?: string,
): Promise<void> {
  // Taken before queueing, so the order of the calls decides which wish is the newest, not the
  // order in which they get their turn.
  const isLatest = wishes.begin();
  await inTurn("pusher", async () => {
    // Checked when the turn comes. A wish that is already running isn't cut short; the one after
    // it corrects the result.
    if (isLatest()) await bringInLine(client, enabled, token ? { token, service: service ?? "" } : undefined);
  });
}

async function bringInLine(client: MatrixClient, enabled: boolean, given?: PushToken): Promise<void> {
  const deviceId = client.getDeviceId();
  if (!nativePushState.available || !deviceId) return;
  // When alerts are off there is no token, so no pusher matches below and all of this device's are
  // removed.
  const pushToken = enabled ? (given ?? (await Push.getToken())) : undefined;
  const appId = pushAppIdFor(pushToken?.service);
  const mine = pushersOfDevice((await client.getPushers()).pushers, deviceId);
  for (const old of mine) {
    // Token and app ID must both fit: the same token under the sandbox ID is removed once the
    // production ID applies.
    if (old.pushkey === pushToken?.token && old.app_id === appId) continue;
    // oxlint-disable-next-line no-await-in-loop -- one request after the other: this isn't urgent
    await client.removePusher(old.pushkey, old.app_id);
  }
  if (!pushToken?.token) return;

  // Without the rule for calls, messages can still be pushed, so a failure here doesn't stop the
  // registration.
  await ensureCallPushRules(client).catch((error: unknown) => console.warn("[Push] Call alert rule not set:", error));
  const facts: PusherFacts = {
    platform: IS_IOS ? "ios" : "android",
    appId,
    emas: appId === PUSH_APP_ID_ANDROID_EMAS,
    token: pushToken.token,
    gatewayUrl: PUSH_GATEWAY_URL,
    deviceId,
    userId: client.getUserId() ?? "",
    language: navigator.language || "en",
    placeholder: translate("shared.notifications.newMessage"),
  };
  // The list dates from before the removals, but that does no harm: a match needs the same token
  // and app ID, and the loop kept those.
  if (isRegistered(mine, facts)) return;
  await client.setPusher(wantedPusher(facts));
  console.info("[Push] Pusher registered for this device");
}

import type { IPusher, IPusherRequest } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { PUSH_APP_IDS } from "./pushAppIds.ts";

export interface PusherFacts {
  platform: "ios" | "android";
  appId: string;
  /** The push service is the one that takes event IDs only. */
  emas: boolean;
  token: string;
  gatewayUrl: string;
  deviceId: string;
  userId: string;
  language: string;
  /** What an iPhone shows until it has read the message. */
  placeholder: string;
}

/** The registration that has the homeserver push this device's notifications. */
export function wantedPusher(facts: PusherFacts): IPusherRequest {
  const { platform, appId, token, deviceId, language } = facts;
  return {
    kind: "http",
    app_id: appId,
    pushkey: token,
    app_display_name: "Wyndlark",
    device_display_name: platform === "ios" ? "Wyndlark for iPhone" : "Wyndlark for Android",
    profile_tag: deviceId,
    lang: language,
    append: false,
    data: pusherData(facts),
  };
}

function pusherData({ platform, emas, gatewayUrl: url, userId, placeholder }: PusherFacts) {
  if (platform === "ios") {
    const aps = { alert: { body: placeholder }, sound: "default", "mutable-content": 1 };
    return { url, format: "event_id_only", default_payload: { aps } };
  }
  return emas ? { url, format: "event_id_only" } : { url, default_payload: { wyndlark_user: userId } };
}

/** This device's registrations. Those of other devices and other apps are not ours to touch. */
export function pushersOfDevice(pushers: readonly IPusher[], deviceId: string): IPusher[] {
  return pushers.filter(({ app_id, profile_tag }) => PUSH_APP_IDS.includes(app_id) && profile_tag === deviceId);
}

/** Language and placeholder don't count: they are no reason to register anew. */
export function isRegistered(pushers: readonly IPusher[], facts: PusherFacts): boolean {
  const { platform, appId, emas, token, gatewayUrl, userId } = facts;
  return pushers.some(({ app_id, pushkey, data }) => {
    if (app_id !== appId || pushkey !== token || data.url !== gatewayUrl) return false;
    const payload: unknown = Reflect.get(data, "default_payload");
    if (platform === "ios") return isRecord(payload) && isRecord(payload.aps) && payload.aps["mutable-content"] === 1;
    return emas ? data.format === "event_id_only" : isRecord(payload) && payload.wyndlark_user === userId;
  });
}

import { ConditionKind, type IPushRule, type MatrixClient, PushRuleKind } from "matrix-js-sdk";
import {
  CALL_END_EVENT_TYPE,
  CALL_QUIET_RULE_ID,
  CALL_RING_EVENT_TYPE,
  CALL_RINGING_KEY,
} from "../../model/calls/callEvents.ts";

const matches = (key: string, pattern: string) => ({ kind: ConditionKind.EventMatch, key, pattern }) as const;
const RINGING = ["notify", { set_tweak: "sound", value: "ring" }] as never;

/** Makes phones ring for the marks of a call, and not for what a ringing call sends beside them. */
export async function ensureCallPushRules(client: MatrixClient): Promise<void> {
  const { global } = await client.getPushRules();
  if (!global.override?.some((rule) => rule.rule_id === CALL_QUIET_RULE_ID)) {
    await client.addPushRule("global", PushRuleKind.Override, CALL_QUIET_RULE_ID, {
      conditions: [matches("type", "m.room.encrypted"), matches(`content.${CALL_RINGING_KEY}`, "ringing")],
      actions: [],
    });
  }
  for (const type of [CALL_RING_EVENT_TYPE, CALL_END_EVENT_TYPE]) {
    if (global.underride?.some((rule) => rule.rule_id === type && hasTweak(rule))) continue;
    // oxlint-disable-next-line no-await-in-loop -- the server keeps the rules as one list
    await client.addPushRule("global", PushRuleKind.Underride, type, {
      conditions: [matches("type", type)],
      actions: RINGING,
    });
  }
}

const hasTweak = ({ actions }: IPushRule): boolean => actions.some((action) => typeof action === "object");

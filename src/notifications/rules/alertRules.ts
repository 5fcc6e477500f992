/*
 * Keeps two override rules of the account in place: one that alerts when a message's alert field
 * holds the user's ID, and directly behind it one without actions for messages whose quiet field
 * is "1". startAlertRule hands both steps to keepInLine, which runs them again when the push rules
 * change or the sync comes back. The alert has to be settled first, because the quiet rule is
 * placed by it. What keepAlertRule returns becomes the fresh flag of the second step.
 */
import { ConditionKind, EventType, type IPushRule, type MatrixClient } from "matrix-js-sdk";
import { ALERT_FIELD, QUIET_FIELD } from "../../model/alerts/alertFields.ts";
import { deleteRule, loadPushRulesCached, overrideRules, putRule, type WantedPushRule } from "./accountRules.ts";
import { keepInLine } from "./keepInLine.ts";

const ALERT_RULE = "im.wyndlark.alert.through";
const QUIET_RULE = "im.wyndlark.quiet";

const ACTIONS = ["notify", { set_tweak: "sound", value: "default" }, { set_tweak: "highlight" }] as never;

/** Lets through whatever names the user, also in a muted room, and silences routine changes. */
export function startAlertRule(client: MatrixClient): () => void {
  return keepInLine(client, {
    bring: async () => keepQuietRule(client, await keepAlertRule(client)),
    records: [EventType.PushRules],
    onFailure: (error) => console.error("[AlertRule] Couldn't set it:", error),
  });
}

/** Other clients mute a room by an override rule of the room's ID; the alert must stand before those. True when it was written. */
export async function keepAlertRule(client: MatrixClient, fresh = false): Promise<boolean> {
  const me = client.getUserId();
  if (!me) return false;
  const pattern = `*${me}*`;
  const rules = overrideRules(await loadPushRulesCached(client, fresh));
  const own = rules.findIndex((rule) => rule.rule_id === ALERT_RULE);
  // IDs of rooms start with "!", so this is the first rule of a room; -1 means there is none to
  // stand before.
  const ofRooms = rules.findIndex((rule) => !rule.default && rule.rule_id.startsWith("!"));
  // With "!room" at 0 and the alert at 1 this fails and the alert is written anew. A pattern for
  // another user ID fails too.
  if (own >= 0 && (ofRooms < 0 || own < ofRooms) && matchesPattern(rules[own], pattern)) return false;

  // A rule put without a place goes ahead of the user's other override rules, so deleting and
  // putting moves it to the front.
  if (own >= 0) await deleteRule(client, ALERT_RULE);
  await putRule(client, {
    id: ALERT_RULE,
    body: {
      conditions: [{ kind: ConditionKind.EventMatch, key: `content.${ALERT_FIELD}`, pattern }],
      actions: ACTIONS,
    },
  });
  return true;
}

/** Directly behind the alert. */
export async function keepQuietRule(client: MatrixClient, fresh = false): Promise<void> {
  const rules = overrideRules(await loadPushRulesCached(client, fresh));
  const alert = rules.findIndex((rule) => rule.rule_id === ALERT_RULE);
  const quiet = rules.findIndex((rule) => rule.rule_id === QUIET_RULE);
  // Without the first check, a missing alert (-1) and a quiet rule at 0 would pass for neighbours.
  if (alert >= 0 && quiet === alert + 1) return;
  if (quiet >= 0) await deleteRule(client, QUIET_RULE);
  const rule: WantedPushRule = {
    id: QUIET_RULE,
    body: {
      conditions: [{ kind: ConditionKind.EventMatch, key: `content.${QUIET_FIELD}`, pattern: "1" }],
      actions: [],
    },
  };
  // A place behind a rule that doesn't exist would be refused, so without an alert none is given.
  await putRule(client, rule, alert >= 0 ? { after: ALERT_RULE } : undefined);
}

function matchesPattern(rule: IPushRule | undefined, pattern: string): boolean {
  // Conditions of other kinds, such as a member count, have no pattern. A missing rule or one
  // without conditions never matches.
  return (rule?.conditions ?? []).some((condition) => "pattern" in condition && condition.pattern === pattern);
}

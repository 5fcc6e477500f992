import { ConditionKind, type IPushRule } from "matrix-js-sdk";
import { QUIET_FIELD, THREAD_FOR_FIELD } from "../../model/alerts/alertFields.ts";
import { ALERTING, type WantedPushRule } from "./accountRules.ts";

const ROOM_ALL_RULE_PREFIX = "im.wyndlark.room.all.";
export const THREAD_FOR_RULE = "im.wyndlark.thread.for";
const ROUTINE_RULE = "im.wyndlark.routine";
const THREAD_QUIET_RULE = "im.wyndlark.thread.quiet.v2";

/** The last three of the user's own rules, in this order. All others of the family stand before them. */
export const TAIL_THREAD_RULES: readonly string[] = [THREAD_FOR_RULE, ROUTINE_RULE, THREAD_QUIET_RULE];
const OBSOLETE_THREAD_RULES: readonly string[] = ["im.wyndlark.thread.quiet"];

const RELATION = String.raw`content.m\.relates_to`;

const threadRuleId = (choice: "on" | "off", rootId: string): string => `im.wyndlark.thread.${choice}.${rootId}`;

/** Only these rules are ever deleted for being out of place. */
export function isOwnThreadRuleId(id: string): boolean {
  return (
    [...TAIL_THREAD_RULES, ...OBSOLETE_THREAD_RULES].includes(id) ||
    [ROOM_ALL_RULE_PREFIX, threadRuleId("on", ""), threadRuleId("off", "")].some((prefix) => id.startsWith(prefix))
  );
}

/**
 * All rules of the family, in order. Rooms set to all messages notify; then a thread's own choice counts; then who the
 * sender says follows the thread; what is left of thread replies in a group is silent.
 */
export function buildThreadRules(
  me: string,
  follows: Readonly<Record<string, unknown>>,
  allChatsRooms: readonly string[],
): WantedPushRule[] {
  const rules: WantedPushRule[] = [
    ...allChatsRooms.map((roomId) => matching(ROOM_ALL_RULE_PREFIX + roomId, "room_id", roomId, ALERTING)),
    ...Object.entries(follows).flatMap(([rootId, choice]) =>
      choice === "on" || choice === "off"
        ? [matching(threadRuleId(choice, rootId), `${RELATION}.event_id`, rootId, choice === "on" ? ALERTING : [])]
        : [],
    ),
    matching(THREAD_FOR_RULE, `content.${THREAD_FOR_FIELD}`, `*${me}*`, ALERTING),
    matching(ROUTINE_RULE, `content.${QUIET_FIELD}`, "routine", []),
    {
      id: THREAD_QUIET_RULE,
      body: {
        conditions: [
          { kind: ConditionKind.EventMatch, key: `${RELATION}.rel_type`, pattern: "m.thread" },
          { kind: ConditionKind.RoomMemberCount, is: ">2" },
          { kind: ConditionKind.EventMatch, key: `content.${THREAD_FOR_FIELD}`, pattern: "*" },
        ],
        actions: [],
      },
    },
  ];
  // Servers refuse these characters, which IDs of old rooms' events can hold.
  return rules.filter(({ id }) => !/[/\\]/.test(id));
}

/** By their IDs alone. */
export function threadRulesInPlace(serverRules: readonly IPushRule[], wanted: readonly WantedPushRule[]): boolean {
  const ids = userRuleIds(serverRules);
  const wantedIds = wanted.map(({ id }) => id);
  const tailAt = ids.length - TAIL_THREAD_RULES.length;
  return (
    ids.every((id) => !isOwnThreadRuleId(id) || wantedIds.includes(id)) &&
    TAIL_THREAD_RULES.every((id, index) => ids[tailAt + index] === id) &&
    wantedIds.every((id) => TAIL_THREAD_RULES.includes(id) || ids.includes(id))
  );
}

export function userRuleIds(serverRules: readonly IPushRule[]): string[] {
  return serverRules.filter((rule) => !rule.default).map((rule) => rule.rule_id);
}

function matching(id: string, key: string, pattern: string, actions: IPushRule["actions"]): WantedPushRule {
  return { id, body: { conditions: [{ kind: ConditionKind.EventMatch, key, pattern }], actions } };
}

/*
 * Brings the account's override rules for threads in line with the followed threads and the rooms
 * set to all messages. Each run drops left rooms from the list, builds the wanted rules and
 * compares them with the client's copy, then with newly loaded ones, before it writes. The writes
 * have an order: strays are deleted, the tail is put last, and the remaining rules go in front of
 * the tail. A failed write ends the run, and the next one starts from the rules as they then are.
 */
import { EventType, type MatrixClient, RoomEvent } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { hasSynced } from "../../app/client/waitForInitialSync.ts";
import { ALL_CHATS_EVENT_TYPE, getAllChatsRooms, notifiesOfAll } from "../../model/threads/unread/notifyLevel.ts";
import { getThreadFollows, THREAD_FOLLOWS_EVENT_TYPE } from "../../model/threads/unread/threadFollows.ts";
import { deleteRule, loadPushRulesCached, overrideRules, putRule, type WantedPushRule } from "./accountRules.ts";
import { keepInLine } from "./keepInLine.ts";
import {
  buildThreadRules,
  isOwnThreadRuleId,
  TAIL_THREAD_RULES,
  THREAD_FOR_RULE,
  threadRulesInPlace,
  userRuleIds,
} from "./threadRules.ts";

/** Has the server notify about thread replies as the user's choices say. */
export function startThreadRules(client: MatrixClient): () => void {
  return keepInLine(client, {
    bring: syncThreadRules,
    records: [EventType.PushRules, THREAD_FOLLOWS_EVENT_TYPE, ALL_CHATS_EVENT_TYPE],
    // A room that the user left goes from the list of rooms that notify about everything.
    events: [RoomEvent.MyMembership],
    onFailure: (error) => console.error("[ThreadRules] Couldn't set them:", error),
  });
}

export async function syncThreadRules(client: MatrixClient): Promise<void> {
  const me = client.getUserId();
  if (!me) return;
  const loudRooms = (await tidyAllChats(client)).filter((roomId) => notifiesOfAll(client, roomId));
  const wanted = buildThreadRules(me, getThreadFollows(client), loudRooms);
  // Most of the saving is here: when the client's own copy fits, the server isn't asked. Otherwise
  // the comparison is made again with the loaded rules, since the copy may be behind.
  if (client.pushRules && threadRulesInPlace(overrideRules(client.pushRules), wanted)) return;
  const rules = overrideRules(await loadPushRulesCached(client, true));
  if (threadRulesInPlace(rules, wanted)) return;

  // Only IDs of this family can be strays, such as the rule of a thread whose choice was taken
  // back. Rules that the user or other clients made stay.
  const strays = userRuleIds(rules).filter((id) => isOwnThreadRuleId(id) && !wanted.some((rule) => rule.id === id));
  await inOrder(strays, (id) => deleteRule(client, id));
  const ids = userRuleIds(rules).filter((id) => !strays.includes(id));
  const standing = await placeTail(client, ids, wanted);
  await placeOthers(client, standing, wanted);
}

/** Writes the last three anew when they aren't the last three in order. Gives the rules that stand before them. */
async function placeTail(client: MatrixClient, ids: string[], wanted: readonly WantedPushRule[]): Promise<string[]> {
  const others = ids.filter((id) => !TAIL_THREAD_RULES.includes(id));
  // With the IDs for, quiet.v2, mine, routine, the others are just "mine"; "mine for routine
  // quiet.v2" differs from what stands, so the tail is written again. A missing tail rule makes a
  // difference too.
  if ([...others, ...TAIL_THREAD_RULES].join(" ") === ids.join(" ")) return others;
  await inOrder(
    ids.filter((id) => TAIL_THREAD_RULES.includes(id)),
    (id) => deleteRule(client, id),
  );
  // Undefined when no other rule stands; the first of the tail then goes without a place and the
  // next ones follow it.
  let last = others.at(-1);
  await inOrder(
    wanted.filter((rule) => TAIL_THREAD_RULES.includes(rule.id)),
    async (rule) => {
      await putRule(client, rule, last ? { after: last } : undefined);
      last = rule.id;
    },
  );
  return others;
}

async function placeOthers(client: MatrixClient, standing: string[], wanted: readonly WantedPushRule[]): Promise<void> {
  // Compared by ID only, so a rule that stands already is neither rewritten nor moved.
  const missing = wanted.filter(({ id }) => !TAIL_THREAD_RULES.includes(id) && !standing.includes(id));
  // placeTail has made sure that this anchor exists. Each rule lands directly before it, so A and
  // then B end up as A, B, anchor.
  await inOrder(missing, (rule) => putRule(client, rule, { before: THREAD_FOR_RULE }));
}

/** The rooms that notify about everything, without those that the user has left. */
async function tidyAllChats(client: MatrixClient): Promise<string[]> {
  // Before the first sync an unknown room counts as joined, or a start would empty the list. After
  // it, an unknown room counts as left.
  const isCurrent = (roomId: string) =>
    ["join", "invite"].includes(client.getRoom(roomId)?.getMyMembership() ?? (hasSynced(client) ? "" : "join"));
  const kept = getAllChatsRooms(client).filter(isCurrent);
  if (kept.length < getAllChatsRooms(client).length) {
    // The list is read and filtered again inside the change instead of writing kept, so that rooms
    // added meanwhile aren't lost.
    await changeAccountData(client, ALL_CHATS_EVENT_TYPE, () => ({
      rooms: getAllChatsRooms(client).filter(isCurrent),
    }));
  }
  return kept;
}

/** Each rule's place depends on those written before it. */
async function inOrder<Item>(items: readonly Item[], write: (item: Item) => Promise<void>): Promise<void> {
  for (const item of items) {
    // oxlint-disable-next-line no-await-in-loop
    await write(item);
  }
}

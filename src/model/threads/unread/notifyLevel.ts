import {
  ConditionKind,
  type IPushRule,
  type MatrixClient,
  PushRuleActionName,
  type PushRuleCondition,
  PushRuleKind,
} from "matrix-js-sdk";
import { isRecord } from "../../../app/values/isRecord.ts";

/** The groups in which every message notifies. */
export const ALL_CHATS_EVENT_TYPE = "im.wyndlark.all_chats";

/** "needed": only what concerns the user. */
export type RoomNotifyLevel = "mute" | "all" | "needed";

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [ALL_CHATS_EVENT_TYPE]: { rooms: string[] };
  }
}

export function getAllChatsRooms(client: MatrixClient): string[] {
  return parseAllChatsRooms(client.getAccountData(ALL_CHATS_EVENT_TYPE)?.getContent());
}

/** Any client of the user writes this record. */
export function parseAllChatsRooms(content: unknown): string[] {
  const rooms = isRecord(content) && Array.isArray(content.rooms) ? content.rooms : [];
  return rooms.filter((room): room is string => typeof room === "string");
}

/** A mute in the chat list leaves that list as it is, and comes before it. */
export function notifiesOfAll(client: MatrixClient, roomId: string): boolean {
  return getAllChatsRooms(client).includes(roomId) && !isMuted(client, roomId);
}

export function getRoomNotifyLevel(client: MatrixClient, roomId: string): RoomNotifyLevel {
  if (isMuted(client, roomId)) return "mute";
  return isChatOfTwo(client, roomId) || getAllChatsRooms(client).includes(roomId) ? "all" : "needed";
}

/** False while the client has no push rules yet. */
export const isMuted = (client: MatrixClient, roomId: string): boolean => mutingRules(client, roomId).length > 0;

interface MutingRule {
  kind: PushRuleKind.Override | PushRuleKind.RoomSpecific;
  id: string;
}

/** What silences this chat and no other. This app writes a rule of the room, other apps one that comes before all others. */
export function mutingRules(client: MatrixClient, roomId: string): MutingRule[] {
  const silent = (kind: MutingRule["kind"], isOfChat: (rule: IPushRule) => boolean) =>
    (client.pushRules?.global[kind] ?? [])
      .filter((rule) => rule.enabled && isOfChat(rule) && !rule.actions.includes(PushRuleActionName.Notify))
      .map((rule) => ({ kind, id: rule.rule_id }));
  return [
    ...silent(PushRuleKind.RoomSpecific, (rule) => rule.rule_id === roomId),
    ...silent(PushRuleKind.Override, ({ conditions }) => conditions?.length === 1 && isRoom(conditions[0], roomId)),
  ];
}

const isRoom = (condition: PushRuleCondition | undefined, roomId: string): boolean =>
  condition?.kind === ConditionKind.EventMatch && condition.key === "room_id" && condition.pattern === roomId;

export function isChatOfTwo(client: MatrixClient, roomId: string): boolean {
  return (client.getRoom(roomId)?.getJoinedMemberCount() ?? Infinity) <= 2;
}

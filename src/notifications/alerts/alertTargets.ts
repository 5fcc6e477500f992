import type { Room } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { REQUEST_CARD_CONTENT_KEY } from "../../model/cards/agentRequest.ts";
import { mentionsUser } from "../../model/messages/mentions/mentionsUser.ts";

/** In larger rooms, looking for everybody's name would hold up each message. */
export const ALERT_SCAN_MAX_MEMBERS = 200;

/** The users whom an outgoing message is to alert, whatever their settings for the room. */
export function alertTargets(room: Room, content: Readonly<Record<string, unknown>>, sender: string): string[] {
  const { [REQUEST_CARD_CONTENT_KEY]: card, "m.relates_to": relation, "m.mentions": mentions } = content;
  if (isRecord(relation) && relation.rel_type === "m.replace") return [];
  const targets = new Set<string>();
  if (isRecord(card) && Array.isArray(card.asks)) {
    for (const userId of card.asks) if (typeof userId === "string") targets.add(userId);
  }
  if (room.getJoinedMemberCount() <= ALERT_SCAN_MAX_MEMBERS) {
    const everybody = isRecord(mentions) && mentions.room === true;
    for (const { userId, rawDisplayName } of room.getJoinedMembers()) {
      if (everybody || mentionsUser(content, userId, rawDisplayName, false)) targets.add(userId);
    }
  }
  targets.delete(sender);
  return [...targets];
}

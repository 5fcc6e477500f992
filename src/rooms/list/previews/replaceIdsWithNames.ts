import type { Room } from "matrix-js-sdk";
import { findMentions } from "../../../model/messages/mentions/mentions.ts";
import { displayNameOrLocalpart } from "../../../model/people/shortUserId.ts";

/** Agents mention people by their full ID; a preview has no room for that. */
export function replaceIdsWithNames(text: string, room: Room): string {
  let named = text;
  // Without members, only full IDs are found.
  for (const { start, end, userId } of findMentions(text, []).toReversed()) {
    const name = displayNameOrLocalpart(userId, room.getMember(userId)?.name);
    named = `${named.slice(0, start)}@${name}${named.slice(end)}`;
  }
  return named;
}

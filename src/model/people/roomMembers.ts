import { type MatrixClient, RoomStateEvent } from "matrix-js-sdk";
import { useSyncExternalStore } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import { type MentionMember, mentionMembersOf } from "../messages/mentions/mentions.ts";

/** A member's name and picture in a room. A view is drawn anew only when these two change. */
export function useMember(roomId: string, userId: string): { name: string; avatarUrl: string | null } {
  const name = useSyncExternalStore(followRoomState, () => memberNameAndAvatar(userId, roomId).name);
  const avatarUrl = useSyncExternalStore(followRoomState, () => memberNameAndAvatar(userId, roomId).avatarUrl);
  return { name, avatarUrl };
}

/** What `read` makes of the members' names. A view is drawn anew only when that changes. */
export function useFromMembers(read: () => string): string {
  return useSyncExternalStore(followRoomState, read);
}

const NOBODY: readonly MentionMember[] = [];
const mentionable = new Map<string, readonly MentionMember[]>();

/** Whom a text can mention. All bubbles of a room share one list, and a text without an "@" needs none. */
export function useMentionMembers(roomId: string, text: string): readonly MentionMember[] {
  return useSyncExternalStore(followRoomState, () => {
    const room = text.includes("@") ? getClient()?.getRoom(roomId) : undefined;
    if (!room) return NOBODY;
    const members = mentionable.get(roomId) ?? mentionMembersOf(room);
    mentionable.set(roomId, members);
    return members;
  });
}

const views = new Set<() => void>();
const followed = new WeakSet<MatrixClient>();

/** One listener at the client for thousands of bubbles. */
function followRoomState(changed: () => void): () => void {
  const client = getClient();
  if (client && !followed.has(client)) {
    followed.add(client);
    client.on(RoomStateEvent.Update, ({ roomId }) => {
      mentionable.delete(roomId);
      for (const view of views) view();
    });
  }
  views.add(changed);
  return () => void views.delete(changed);
}

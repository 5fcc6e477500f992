import { getClient } from "./clientState.ts";

export function memberNameAndAvatar(userId: string, roomId: string): { name: string; avatarUrl: string | null } {
  const client = getClient();
  const member = client?.getRoom(roomId)?.getMember(userId);
  return {
    name: member?.name || userId,
    avatarUrl: member?.getMxcAvatarUrl() || client?.getUser(userId)?.avatarUrl || null,
  };
}

/** The name in this room, else the profile's, else the part of the ID before the server. */
export function getRoomMemberName(roomId: string, userId: string): string {
  const client = getClient();
  // The client names a member without a name by their ID.
  const names = [client?.getRoom(roomId)?.getMember(userId)?.name, client?.getUser(userId)?.displayName];
  return names.find((name) => name && name !== userId) ?? userId.replace(/^@|:.*$/g, "");
}

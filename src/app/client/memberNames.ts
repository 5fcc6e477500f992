import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "./clientState.ts";

const PROFILE_NAME_RETRY_MS = 60_000;

interface ProfileNames {
  /** By user ID; empty for a profile without a name. */
  names: Map<string, string>;
  asking: Map<string, Promise<void>>;
}

const profileNames = new WeakMap<MatrixClient, ProfileNames>();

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

export function profileNameCacheFor(client: MatrixClient): ProfileNames {
  const cache = profileNames.get(client) ?? { names: new Map(), asking: new Map() };
  profileNames.set(client, cache);
  return cache;
}

/** Asks the server for somebody's name, once. Never fails: without an answer there is no name, for a minute. */
export function requestProfileName(client: MatrixClient, userId: string): Promise<void> {
  const { names, asking } = profileNameCacheFor(client);
  const lookup =
    asking.get(userId) ??
    client.getProfileInfo(userId).then(
      ({ displayname }) => void names.set(userId, typeof displayname === "string" ? displayname : ""),
      () => void setTimeout(() => asking.delete(userId), PROFILE_NAME_RETRY_MS),
    );
  asking.set(userId, lookup);
  return lookup;
}

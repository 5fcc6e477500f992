/*
 * Works out whom a call is with and gathers the ID, name and picture that the store entry shows. A
 * member of the room is preferred as the source, with the client's own record of the user to fall
 * back on for the name. If nobody is found the result is empty, and the call goes on without a
 * party.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { readContactEntry } from "../../model/people/contactEntry.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { partnerOf } from "../../model/rooms/partnerOf.ts";
import type { ActiveCall } from "./callStore.ts";

type CallParty = Pick<ActiveCall, "remoteUserId" | "remoteName" | "remoteAvatarUrl">;

/** The other side of a call: the given user, else the first other member of the room. */
export function callPartyInfo(client: MatrixClient, roomId: string, userId?: string): CallParty {
  const room = client.getRoom(roomId);
  const member = userId ? room?.getMember(userId) : room && partnerOf(room);
  const remoteUserId = userId ?? member?.userId;
  if (!remoteUserId) return {};
  const name = [member?.name, client.getUser(remoteUserId)?.displayName].find((one) => one && one !== remoteUserId);
  const { displayName, avatarUrl } = readContactEntry(remoteUserId, name, member?.getMxcAvatarUrl());
  return {
    remoteUserId,
    remoteName: displayNameOrLocalpart(remoteUserId, displayName),
    remoteAvatarUrl: avatarUrl,
  };
}

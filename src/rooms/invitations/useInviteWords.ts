import { getClient } from "../../app/client/clientState.ts";
import { useAgentOwnerLabel } from "../../model/agents/useAgentOwnerLabel.ts";
import { type Person, readPerson } from "../../model/people/person.ts";
import { isGeneratedUserId, shortUserId } from "../../model/people/shortUserId.ts";
import type { IncomingInvite } from "../../model/rooms/invitesStore.ts";
import { translate } from "../../text/translate.ts";

export function inviterOf({ userId, displayName, avatarUrl }: IncomingInvite): Person {
  return readPerson(userId, displayName, avatarUrl);
}

/** What an invitation is to, and who it comes from. */
export function useInviteWords(invite: IncomingInvite) {
  const inviter = inviterOf(invite);
  const ownerLabel = useAgentOwnerLabel(invite.userId);
  const roomName = getClient()?.getRoom(invite.roomId)?.name || invite.roomId;
  // The room of a direct invitation carries the inviter's name, or their whole ID when they have none.
  const isGroup = roomName !== inviter.name && roomName !== invite.userId;
  return { inviter, roomName, isGroup, line: inviteLine(inviter, isGroup, ownerLabel) };
}

function inviteLine({ userId, name }: Person, isGroup: boolean, ownerLabel: string | null): string {
  if (isGroup && ownerLabel) {
    // It continues a sentence there.
    const owner = ownerLabel.replace(/^(?:Agent|Your)\b/, (word) => word.toLowerCase());
    return translate("invitations.groupFromAgent", { name, owner });
  }
  if (ownerLabel) return translate("invitations.agentWantsToChat", { owner: ownerLabel });
  if (isGroup) return translate("invitations.group", { name });
  if (isGeneratedUserId(userId)) return translate("invitations.wantsToChat");
  return translate("invitations.wantsToChatId", { id: shortUserId(userId) });
}

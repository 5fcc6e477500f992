import { Check, X } from "lucide-react";
import { useState } from "react";
import { IdentityBadge } from "../../agents/identity/IdentityBadge.tsx";
import { isGeneratedUserId, shortUserId } from "../../agents/identity/shortUserId.ts";
import { useAgentOwnerLabel } from "../../agents/identity/useAgentOwnerLabel.ts";
import { getClient } from "../../app/client/clientState.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { translate } from "../../text/translate.ts";
import { type Person, readPerson } from "../person.ts";
import { PersonFace } from "../PersonLine.tsx";
import type { IncomingInvite } from "./invitesStore.ts";

interface IncomingInviteRowProps {
  invite: IncomingInvite;
  onAccept(invite: IncomingInvite, roomName: string): Promise<void>;
  onDecline(invite: IncomingInvite): Promise<void>;
}

export function inviterOf({ userId, displayName, avatarUrl }: IncomingInvite): Person {
  return readPerson(userId, displayName, avatarUrl);
}

export function IncomingInviteRow({ invite, onAccept, onDecline }: IncomingInviteRowProps) {
  const [busy, setBusy] = useState(false);
  const inviter = inviterOf(invite);
  const ownerLabel = useAgentOwnerLabel(invite.userId);
  const roomName = getClient()?.getRoom(invite.roomId)?.name || invite.roomId;
  // The room of a direct invitation carries the inviter's name, or their whole ID when they have none.
  const isGroup = roomName !== inviter.name && roomName !== invite.userId;

  function answer(work: Promise<void>): void {
    setBusy(true);
    void work.finally(() => setBusy(false));
  }

  return (
    <div className="person-row" data-testid="incoming-invite">
      <PersonFace person={inviter} />
      <span className="lines">
        <span className="flex min-w-0 items-center gap-1.5">
          <b className="cut">{roomName}</b>
          {!isGroup && <IdentityBadge compact userId={inviter.userId} displayName={inviter.name} />}
        </span>
        <small className="line-clamp-2">{inviteLine(inviter, isGroup, ownerLabel)}</small>
      </span>
      <IconButton
        icon={X}
        label={translate("invitations.decline")}
        disabled={busy}
        onClick={() => answer(onDecline(invite))}
      />
      <ActionButton tone="primary" className="min-w-24" busy={busy} onClick={() => answer(onAccept(invite, roomName))}>
        {!busy && <Check className="icon s14" aria-hidden />}
        {translate(isGroup ? "invitations.join" : "invitations.accept")}
      </ActionButton>
    </div>
  );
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

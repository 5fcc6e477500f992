/*
 * Draws one waiting invitation with a button to turn it down and one to take it. The row's own
 * state is just whether an answer is under way. Its words come from useInviteWords, and the work
 * belongs to the two handlers passed in, whose promises tell the row when to free its buttons.
 */
import { Check, X } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { IdentityBadge } from "../../model/agents/IdentityBadge.tsx";
import { PersonFace } from "../../model/people/PersonLine.tsx";
import type { IncomingInvite } from "../../model/rooms/invitesStore.ts";
import { translate } from "../../text/translate.ts";
import { useInviteWords } from "./useInviteWords.ts";

interface IncomingInviteRowProps {
  invite: IncomingInvite;
  /**
   * The name goes along as this row shows it, so that the page can keep it on the row that takes
   * this one's place.
   */
  onAccept(invite: IncomingInvite, roomName: string): Promise<void>;
  onDecline(invite: IncomingInvite): Promise<void>;
}

export function IncomingInviteRow({ invite, onAccept, onDecline }: IncomingInviteRowProps) {
  const [busy, setBusy] = useState(false);
  const { inviter, roomName, isGroup, line } = useInviteWords(invite);

  // One flag serves both buttons, so the cross is disabled while an acceptance runs too. `finally`
  // frees them after a failure as well, which lets the user try again.
  function answer(work: Promise<void>): void {
    setBusy(true);
    void work.finally(() => setBusy(false));
  }

  return (
    <div className="person-row invitation" {...guardPresses(invite.roomId)} data-testid="incoming-invite">
      <PersonFace person={inviter} />
      <span className="lines">
        <span className="flex min-w-0 items-center gap-1.5">
          <b className="cut">{roomName}</b>
          {!isGroup && <IdentityBadge compact userId={inviter.userId} displayName={inviter.name} />}
        </span>
        <small className="line-clamp-2">{line}</small>
      </span>
      <IconButton
        icon={X}
        label={translate("invitations.decline")}
        disabled={busy}
        onClick={() => answer(onDecline(invite))}
      />
      <ActionButton tone="primary" className="min-w-26" busy={busy} onClick={() => answer(onAccept(invite, roomName))}>
        {!busy && <Check className="icon s14" aria-hidden />}
        {translate(isGroup ? "invitations.join" : "invitations.accept")}
      </ActionButton>
    </div>
  );
}

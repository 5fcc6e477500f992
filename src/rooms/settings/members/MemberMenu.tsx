/*
 * Offers the actions on one member in a menu at the row that was pressed: opening the profile or
 * removing the member. Choosing removal replaces the menu with a confirmation, and confirming it
 * kicks the member through the room's client. The parent decides how long all this is mounted, so
 * onClose ends whichever of the two is showing.
 */
import { KnownMembership, type Room, type RoomMember } from "matrix-js-sdk";
import { UserRound, UserRoundMinus } from "lucide-react";
import { useState } from "react";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { Overlay } from "../../../app/ui/Overlay.tsx";
import { personOf } from "../../../model/people/person.ts";
import { translate } from "../../../text/translate.ts";
import { ConfirmParting } from "../ConfirmParting.tsx";

interface MemberMenuProps {
  room: Room;
  member: RoomMember;
  anchor: Element;
  onProfile(): void;
  onClose(): void;
}

/** For a member whom the user may remove. */
export function MemberMenu({ room, member, anchor, onProfile, onClose }: MemberMenuProps) {
  // Goes to true and never back: closing the confirmation closes everything and doesn't return to
  // the menu.
  const [asking, setAsking] = useState(false);
  const { name } = personOf(member);

  // Failures are caught in here, so the promise handed to ConfirmParting resolves either way.
  // onClose runs only after a successful kick; after a failure the user gets an alert and the
  // question isn't closed from here.
  async function remove(): Promise<void> {
    try {
      const client = await clientFor(room.roomId);
      await withRateLimitRetry(() => client.kick(room.roomId, member.userId, "Removed from room"));
      onClose();
    } catch (error) {
      console.error("Error kicking user:", error);
      alert(translate("chats.roomSettings.removeFailed"));
    }
  }

  if (asking) {
    return (
      <ConfirmParting
        title={translate("chats.roomSettings.removeTitle", { name })}
        body={translate("chats.roomSettings.removeBody")}
        label={translate("chats.roomSettings.remove")}
        onConfirm={remove}
        onClose={onClose}
      />
    );
  }
  // Affects the wording alone. In Matrix, kicking somebody who is only invited withdraws the
  // invitation, so remove serves both cases.
  const invited = member.membership === KnownMembership.Invite;
  return (
    <Overlay
      open
      onClose={onClose}
      title={translate("chats.roomSettings.actionsFor", { name })}
      variant="context"
      anchor={anchor}
    >
      <button type="button" className="menu-entry" onClick={onProfile}>
        <UserRound className="icon" aria-hidden />
        {translate("chats.roomSettings.viewProfile")}
      </button>
      <button type="button" className="menu-entry danger" onClick={() => setAsking(true)}>
        <UserRoundMinus className="icon" aria-hidden />
        {translate(invited ? "chats.roomSettings.cancelInvitation" : "chats.roomSettings.removeFromGroup")}
      </button>
    </Overlay>
  );
}

/*
 * Shows who wrote a message, as a picture button, a name button or text for screen readers only.
 * Names and pictures come from the room's member data through hooks that follow its changes, and
 * the shortened ID stands in for a missing name. A click on either button only records room and
 * user in the profile sheet store; whoever reads that store has to open the sheet.
 */
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { translate } from "../../text/translate.ts";
import { useProfileSheetStore } from "./profileSheetStore.ts";
import { useFromMembers, useMember } from "./roomMembers.ts";
import { displayNameOrShortId } from "./shortUserId.ts";

interface MemberProps {
  roomId: string;
  userId: string;
}

/**
 * Reads the store at the time of the click, so the buttons don't subscribe to it and aren't
 * redrawn when a sheet is asked for.
 */
const showProfile = (roomId: string, userId: string) => useProfileSheetStore.getState().open(roomId, userId);

export function SenderPicture({ roomId, userId }: MemberProps) {
  const name = displayNameOrShortId(useMember(roomId, userId).name, userId);
  return (
    <button type="button" className="sender-picture" onClick={() => showProfile(roomId, userId)}>
      <MemberFace roomId={roomId} userId={userId} size={24} />
      <span className="sr-only">{translate("widgets.message.profile", { name })}</span>
    </button>
  );
}

export function SenderName({ roomId, userId }: MemberProps) {
  const name = displayNameOrShortId(useMember(roomId, userId).name, userId);
  return (
    <button type="button" className="sender cut" onClick={() => showProfile(roomId, userId)}>
      {name}
    </button>
  );
}

/** Only said: to the eye, the side of a bubble tells whose it is. */
export function SpokenSender({ roomId, userId, own }: MemberProps & { own: boolean }) {
  // For own messages the snapshot is always the empty string, so no member's change of name
  // redraws them.
  const name = useFromMembers(() =>
    own ? "" : displayNameOrShortId(memberNameAndAvatar(userId, roomId).name, userId),
  );
  const said = own ? translate("chats.list.youSaid") : translate("chats.list.senderSaid", { name });
  // The browser's search would find a text in each message, with nothing to show.
  return <span className="sr-only before:content-[attr(data-said)]" data-said={said} />;
}

/** A picture beside words that say who it is. */
export function MemberFace({ roomId, userId, size }: MemberProps & { size: number }) {
  const { name, avatarUrl } = useMember(roomId, userId);
  return <Avatar src={avatarUrl} alt="" size={size} fallbackText={name} colorSeed={userId} />;
}

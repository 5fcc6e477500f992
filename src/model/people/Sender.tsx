import { Avatar } from "../../app/ui/Avatar.tsx";
import { translate } from "../../text/translate.ts";
import { useProfileSheetStore } from "./profileSheetStore.ts";
import { useMember } from "./roomMembers.ts";
import { displayNameOrShortId } from "./shortUserId.ts";

interface MemberProps {
  roomId: string;
  userId: string;
}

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
  return (
    <span className="sr-only select-none">
      {own ? translate("chats.list.youSaid") : <OtherSaid roomId={roomId} userId={userId} />}
    </span>
  );
}

function OtherSaid({ roomId, userId }: MemberProps) {
  const name = displayNameOrShortId(useMember(roomId, userId).name, userId);
  return translate("chats.list.senderSaid", { name });
}

/** A picture beside words that say who it is. */
export function MemberFace({ roomId, userId, size }: MemberProps & { size: number }) {
  const { name, avatarUrl } = useMember(roomId, userId);
  return <Avatar src={avatarUrl} alt="" size={size} fallbackText={name} colorSeed={userId} />;
}

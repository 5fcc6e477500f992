/*
 * Wraps the plain avatar and lays marks over it: a presence dot for the other side of a direct
 * chat, an icon for a group. The two marks are decided independently of each other. Remaining
 * picture props go straight to the avatar, and without a colour seed the other user's ID takes its
 * place.
 */
import { UsersRound } from "lucide-react";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { PresenceDot } from "../../app/ui/PresenceDot.tsx";
import { isPresenceOnline, usePresence } from "../../app/ui/usePresence.ts";
import { translate } from "../../text/translate.ts";

interface RoomAvatarProps {
  src?: string | null;
  alt: string;
  size?: number;
  fallbackText?: string;
  colorSeed?: string;
  isDirect?: boolean;
  /** The other side of a direct chat. */
  otherUserId?: string;
  isGroup?: boolean;
  presenceTestId?: PresenceTestId;
}

/**
 * Turns the state into a test ID; the default gives `presence-badge-online` or
 * `presence-badge-offline`.
 */
export type PresenceTestId = (state: "online" | "offline") => string;

/** The picture of a chat: with the other side's presence for a direct chat, with a mark for a group. */
export function RoomAvatar({
  size = 40,
  colorSeed,
  isDirect,
  otherUserId,
  isGroup,
  presenceTestId = (state) => `presence-badge-${state}`,
  ...picture
}: RoomAvatarProps) {
  return (
    <span className="face flex">
      <Avatar {...picture} size={size} colorSeed={colorSeed ?? otherUserId} />
      {isDirect && otherUserId && <PartnerPresence userId={otherUserId} size={size} testId={presenceTestId} />}
      {isGroup && (
        <i className="group-mark" title={translate("widgets.avatar.group")} data-testid="group-mark">
          <UsersRound className="icon" aria-hidden />
        </i>
      )}
    </span>
  );
}

/**
 * A component of its own because hooks can't be called conditionally: this way presence is
 * followed only where the dot is drawn.
 */
function PartnerPresence({ userId, size, testId }: { userId: string; size: number; testId: PresenceTestId }) {
  const online = isPresenceOnline(usePresence(userId)?.state);
  return <PresenceDot online={online} size={size} testId={testId(online ? "online" : "offline")} />;
}

/*
 * Shows dots while watchTypingUsers reports at least one other person typing, and draws nothing
 * otherwise. The ids are the only state; names and pictures are looked up in each drawing.
 */
import type { Room } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { memberNameAndAvatar } from "../../../app/client/memberNames.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { displayNameOrShortId } from "../../../model/people/shortUserId.ts";
import { watchTypingUsers } from "./watchTypingUsers.ts";

/**
 * The ids come in the order in which people began, so with five typing, the three who began first
 * get a face.
 */
const FACES_SHOWN = 3;

/** Three dots while somebody else types; in a group with their faces. */
export function TypingIndicator({ room, isGroup }: { room: Room; isGroup: boolean }) {
  const [typingIds, setTypingIds] = useState<readonly string[]>([]);
  // The watcher's answer serves as the cleanup, so a change of room ends the old listeners and
  // timers before new ones start.
  useEffect(() => watchTypingUsers(room, setTypingIds), [room]);
  if (typingIds.length === 0) return null;
  return (
    <div className="someone-types" data-testid="typing-indicator">
      {isGroup &&
        typingIds.slice(0, FACES_SHOWN).map((userId) => {
          const { name, avatarUrl } = memberNameAndAvatar(userId, room.roomId);
          const shown = displayNameOrShortId(name, userId);
          return <Avatar key={userId} src={avatarUrl} alt={shown} size={24} fallbackText={shown} colorSeed={userId} />;
        })}
      <span className="typing-dots">
        <i />
        <i />
        <i />
      </span>
    </div>
  );
}

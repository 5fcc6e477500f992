import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { type ChatListRoom, colorSeedOf } from "../../../model/rooms/chatListRoom.ts";
import { RoomAvatar } from "../../../model/rooms/RoomAvatar.tsx";
import { selfDisplayName } from "../../../model/rooms/selfDisplayName.ts";

interface ChatAvatarProps {
  room: ChatListRoom;
  size?: number;
  /** Without it, a group looks as over its open chat. */
  groupMark?: boolean;
}

/** The picture of a listed chat, beside its name. */
export function ChatAvatar({ room, size, groupMark = true }: ChatAvatarProps) {
  const me = useSessionStore((state) => state.userId) ?? undefined;
  // The client knows the user's name once it has its rooms.
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  const ownName = hasRooms ? selfDisplayName(getClient()) : me;
  return (
    <RoomAvatar
      src={room.avatarUrl}
      alt=""
      size={size}
      fallbackText={room.isSelf ? ownName : room.name}
      colorSeed={room.isSelf ? me : colorSeedOf(room)}
      isDirect={room.isDirect}
      otherUserId={room.partnerId}
      isGroup={groupMark && !room.isDirect}
    />
  );
}

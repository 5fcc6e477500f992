/*
 * Lists what the user has in common with somebody: the last message of their direct chat, then the
 * groups they share. The rows look up their own rooms and return nothing where there is too little
 * to show. The card can therefore end up without children although rows were asked for, and its
 * `empty:hidden` class counts on that. A press hands only the room's ID to onOpen, and the caller
 * decides how to get there.
 */
import { ChevronRight } from "lucide-react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { CardGroup } from "../../../app/ui/settings/SettingsRow.tsx";
import { useNow } from "../../../app/waiting/useNow.ts";
import { useChatListRoom } from "../../../model/rooms/roomsStore.ts";
import { useChatIdWith } from "../../../rooms/direct/chatWith.ts";
import { isPlaceholderPreview } from "../../../rooms/list/previews/undecryptableText.ts";
import { describeLastMessage } from "../../../rooms/list/rows/describeLastMessage.ts";
import { translate } from "../../../text/translate.ts";
import { type SharedGroup, useSharedGroups } from "../useSharedGroups.ts";
import { formatContactTimeAgo } from "./formatContactTimeAgo.ts";

interface Opens {
  onOpen(roomId: string): void;
}

/** The direct chat with somebody and the groups that both are in. The card hides while it is empty. */
export function CommonChats({ userId, onOpen }: Opens & { userId: string }) {
  // The groups keep the order in which the hook gives them.
  const groups = useSharedGroups(userId);
  return (
    <CardGroup className="empty:hidden">
      <LastMessageRow userId={userId} onOpen={onOpen} />
      {groups.map((group) => (
        <GroupRow key={group.roomId} group={group} onOpen={onOpen} />
      ))}
    </CardGroup>
  );
}

function LastMessageRow({ userId, onOpen }: Opens & { userId: string }) {
  const me = useSessionStore((state) => state.userId) ?? "";
  const chat = useChatListRoom(useChatIdWith(userId));
  // The age beside the message is worked out from this time and the message's own timestamp.
  const now = useNow();
  // The returns stand below the hooks, whose calls may not vary between renders. A chat without a
  // last message gets no row, just like no chat.
  if (!chat?.lastMessage) return null;
  const { text } = describeLastMessage(chat, me);
  // A last message may exist and still have nothing to read, as with an empty text or a
  // placeholder; the row then stays away.
  if (!text || isPlaceholderPreview(text)) return null;
  return (
    <button type="button" className="person-row" onClick={() => onOpen(chat.roomId)}>
      <span className="lines">
        <small>{translate("contacts.detail.lastMessage")}</small>
        <span className="cut type-message">{text}</span>
      </span>
      <small className="flex-none">{formatContactTimeAgo(chat.lastMessage.timestamp, now)}</small>
      <ChevronRight className="icon s16 text-faint" aria-hidden />
    </button>
  );
}

function GroupRow({ group: { roomId, members, isAdmin }, onOpen }: Opens & { group: SharedGroup }) {
  const room = useChatListRoom(roomId);
  // Name and picture come from the chat list, so a shared group that has no entry there gets no
  // row.
  if (!room) return null;
  // Both texts take the count of members: a group of 5 with isAdmin set uses the admin text with a
  // count of 5.
  const line = isAdmin ? "contacts.detail.groupMembersAdmin" : "contacts.detail.groupMembers";
  return (
    <button type="button" className="person-row" onClick={() => onOpen(roomId)}>
      <Avatar src={room.avatarUrl} alt="" size={36} fallbackText={room.name} colorSeed={roomId} />
      <span className="lines">
        <b className="cut">{room.name}</b>
        <small className="cut">{translate(line, { count: members })}</small>
      </span>
      <ChevronRight className="icon s16 text-faint" aria-hidden />
    </button>
  );
}

/*
 * Draws the top of a chat's settings, with photo, name and description, and the row that shows and
 * copies the room's id. What is shown comes from the room details, with the chat list's row and
 * the room itself as fallbacks. The pencils report which field to edit; the parent opens the page
 * for it.
 */
import type { Room } from "matrix-js-sdk";
import { Check, Copy, Hash, Pencil } from "lucide-react";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { useCopy } from "../../app/ui/useCopy.ts";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { ChatAvatar } from "../list/rows/ChatAvatar.tsx";
import type { RoomDetails } from "./roomState.ts";

interface RoomIdentityProps {
  room: Room;
  details: RoomDetails;
  isGroup: boolean;
  onEdit(field: "name" | "topic"): void;
}

/** Photo, name and description, with a pencil for those who may change them. */
export function RoomIdentity({ room, details, isGroup, onEdit }: RoomIdentityProps) {
  const row = useChatListRoom(room.roomId);
  const { topic, photo } = details;
  // The user's chat with themselves takes its name from the chat list. Elsewhere the first text
  // that isn't empty wins: a blank stored name falls to the room's computed name, and then to the
  // "unnamed" text.
  const name = row?.isSelf ? row.name : details.name.text || room.name || translate("chats.roomSettings.unnamed");
  // A chat of two takes its colour from the other person's id, a group from its own.
  const seed = isGroup ? room.roomId : room.guessDMUserId();
  return (
    <div className="flex items-start gap-3 pb-1">
      {row?.isSelf ? (
        <ChatAvatar room={row} size={48} />
      ) : (
        <Avatar src={photo.text || row?.avatarUrl} alt="" size={48} fallbackText={name} colorSeed={seed} />
      )}
      <div className="grid min-h-12 min-w-0 flex-1 grid-cols-[minmax(0,1fr)_auto] items-center wrap-anywhere">
        <h3 className="line-clamp-3 type-name">{name}</h3>
        {Object.values(details).some(({ mayChange }) => mayChange) && (
          <EditButton label={translate("chats.roomSettings.editRoom")} onClick={() => onEdit("name")} />
        )}
        {isGroup && (topic.text || topic.mayChange) && (
          <p className="col-start-1 type-label font-normal whitespace-pre-line text-dimmed">
            {topic.text || translate("chats.roomSettings.addDescription")}
          </p>
        )}
        {topic.mayChange && (
          <EditButton label={translate("chats.roomSettings.editDescription")} onClick={() => onEdit("topic")} />
        )}
      </div>
    </div>
  );
}

/**
 * The props are spread last, so a prop of the same name would win over the icon and class set
 * here.
 */
function EditButton(props: { label: string; onClick(): void }) {
  return <IconButton icon={Pencil} className="size-7 *:size-4" {...props} />;
}

/**
 * The id can be taken in two ways: one click selects it whole through "select-all", and the button
 * copies it and shows a check mark while the copy counts as recent.
 */
export function RoomIdRow({ roomId }: { roomId: string }) {
  const { copied, copy } = useCopy();
  const label = translate("chats.roomSettings.copyRoomId");
  return (
    <SettingsRow
      icon={Hash}
      label={translate("chats.roomSettings.roomId")}
      value={<span className="select-all">{roomId}</span>}
      trailing={
        <IconButton
          icon={copied ? Check : Copy}
          label={label}
          title={label}
          className="-mx-2 size-9 *:size-4"
          onClick={() => void copy(roomId)}
        />
      }
    />
  );
}

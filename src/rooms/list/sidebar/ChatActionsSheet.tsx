/*
 * Shows the actions for the chat that `sheet` points to, and swaps them for the delete dialog once
 * `deleting` is set. The open sheet, the busy flag and the error live in `ChatActions`, which the
 * parent passes in; this component reads them and calls its commands. The chat itself is looked up
 * by ID on each draw, so the labels follow its present state.
 */
import {
  Archive,
  ArchiveRestore,
  Bell,
  BellOff,
  Folder,
  type LucideIcon,
  MessageCircleCheck,
  MessageCircleMore,
  Pin,
  PinOff,
  Trash,
} from "lucide-react";
import { Fragment, useEffect } from "react";
import { classNames } from "../../../app/ui/classNames.ts";
import { Overlay } from "../../../app/ui/Overlay.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { type ChatListRoom, isUnread } from "../../../model/rooms/chatListRoom.ts";
import { useChatListRoom } from "../../../model/rooms/roomsStore.ts";
import type { TextKey } from "../../../text/catalogue.ts";
import { translate } from "../../../text/translate.ts";
import type { RoomFlag } from "../../setRoomFlag.ts";
import { ChatAvatar } from "../rows/ChatAvatar.tsx";
import { DeleteChatDialog } from "./DeleteChatDialog.tsx";
import type { ChatActions } from "./useChatActions.ts";

type Face = [icon: LucideIcon, label: TextKey];

/**
 * `set` is the face shown while the flag is off and `clear` the one while it is on. The entries
 * appear in this order.
 */
const TOGGLES: { flag: RoomFlag; isOn(room: ChatListRoom): boolean; set: Face; clear: Face }[] = [
  { flag: "pinned", isOn: (room) => room.isPinned, set: [Pin, "chats.list.pin"], clear: [PinOff, "chats.list.unpin"] },
  {
    flag: "muted",
    isOn: (room) => room.isMuted,
    set: [BellOff, "chats.list.mute"],
    clear: [Bell, "chats.list.unmute"],
  },
  {
    flag: "unread",
    isOn: isUnread,
    set: [MessageCircleMore, "chats.list.markUnread"],
    clear: [MessageCircleCheck, "chats.list.markRead"],
  },
  {
    flag: "archived",
    isOn: (room) => room.isArchived,
    set: [Archive, "chats.list.archive"],
    clear: [ArchiveRestore, "chats.list.unarchive"],
  },
];

interface ChatActionsSheetProps {
  actions: ChatActions;
  onFolders?(roomId: string): void;
}

/** What can be done with one chat: a sheet on a phone, else a menu beside its row. */
export function ChatActionsSheet({ actions, onFolders }: ChatActionsSheetProps) {
  const { sheet, busy, error, commands } = actions;
  // Without an open sheet the ID is `undefined`. The hook is called even so, since hooks must not
  // depend on a condition.
  const room = useChatListRoom(sheet?.roomId);
  const phone = useIsMobileLayout();
  // Else it would open by itself should the user ever be back in that chat.
  useEffect(() => {
    // A chat can leave the list while a command on it still runs. The sheet is then kept until
    // `busy` ends, and as `busy` is a dependency, the effect runs again at that point.
    if (sheet && !room && !busy) commands.closeSheet();
  }, [sheet, room, busy, commands]);
  // Covers the draw between the chat's disappearance and the effect that closes the sheet.
  if (!sheet || !room) return null;
  // The dialog gets the same `actions`, so it shares the busy flag and the error with the menu it
  // replaces.
  if (sheet.deleting) return <DeleteChatDialog room={room} actions={actions} />;

  // While one command runs, `busy` disables all entries, so a second can't be started from here.
  const entry = ([Icon, label]: Face, onClick: () => void, { danger = false, testId = "" } = {}) => (
    <button
      type="button"
      className={classNames("menu-entry", danger && "danger")}
      disabled={busy}
      onClick={onClick}
      data-testid={testId || undefined}
    >
      <Icon className="icon" aria-hidden />
      {translate(label)}
    </button>
  );
  // The sheet closes first, so that it doesn't stay open along with what the parent shows for the
  // folders. `room` was captured by this draw and is still at hand afterwards.
  const chooseFolders = () => {
    commands.closeSheet();
    onFolders?.(room.roomId);
  };
  // For an unpinned chat the first toggle shows the `set` face and a click asks for `true`; for a
  // pinned one it shows `clear` and asks for `false`. The folder entry is there only if the parent
  // passed `onFolders`.
  return (
    <Overlay
      open
      onClose={commands.closeSheet}
      title={translate("chats.list.chatActions")}
      variant={phone ? "dialog" : "context"}
      anchor={sheet.anchor}
      whole
    >
      <div className={classNames("chat-actions", phone && "sheet")}>
        <SheetHead room={room} />
        {error && <AlertText>{error}</AlertText>}
        {TOGGLES.map(({ flag, isOn, set, clear }) => (
          <Fragment key={flag}>
            {entry(isOn(room) ? clear : set, () => commands.setFlag(room, flag, !isOn(room)))}
          </Fragment>
        ))}
        {onFolders && entry([Folder, "chats.list.folders"], chooseFolders, { testId: "button-chat-folders" })}
        <div className="menu-line" />
        {entry([Trash, "chats.list.deleteChat"], () => commands.setDeleting(true), { danger: true })}
      </div>
    </Overlay>
  );
}

function SheetHead({ room }: { room: ChatListRoom }) {
  // Used only when the chat isn't the user's own notes, which have a line of their own.
  const kind = room.isDirect ? "chats.list.direct" : "chats.list.group";
  return (
    <div className="head">
      <ChatAvatar room={room} size={44} />
      <div className="min-w-0">
        <h2 className="cut">{room.name}</h2>
        <p>{translate(room.isSelf ? "chats.list.onlyYou" : kind)}</p>
      </div>
    </div>
  );
}

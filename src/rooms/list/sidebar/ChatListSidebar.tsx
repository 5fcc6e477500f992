/*
 * Puts together the chat column and decides which of its views shows: the chats, the archive or
 * the search results. Searching wins over the other two, but the archive state is kept meanwhile
 * and comes back when the search closes. One `useChatActions` serves the rows, the action sheet
 * and the banner, so failures from any of them, from the folder sheet or from a new chat end up in
 * the same `error`.
 */
import { Archive, ArrowLeft, X } from "lucide-react";
import { useState } from "react";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { allRooms, useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { translate } from "../../../text/translate.ts";
import { ChatFoldersSheet } from "../../folders/ChatFoldersSheet.tsx";
import { FolderBar } from "../../folders/FolderBar.tsx";
import { useSelectedFolder } from "../../folders/foldersStore.ts";
import { NewChat } from "../../newChat/NewChat.tsx";
import { NewChatMenu } from "../../newChat/NewChatMenu.tsx";
import { ListSearchField, ListSearchResults } from "../../search/ListSearch.tsx";
import { ChatActionsSheet } from "./ChatActionsSheet.tsx";
import { ChatRows } from "./ChatRows.tsx";
import { useChatActions } from "./useChatActions.ts";

/** The column of the user's chats. */
export function ChatListSidebar() {
  const [archive, setArchive] = useState(false);
  // `undefined` means that no search is open, while an empty string is an open search with nothing
  // typed yet.
  const [query, setQuery] = useState<string>();
  const [startingChat, setStartingChat] = useState(false);
  // The chat whose folders are being chosen. It is kept apart from the action sheet, which closes
  // itself before this is set.
  const [filedRoomId, setFiledRoomId] = useState<string>();
  // Read in the archive as well, but not passed on there: the archive shows its chats whatever
  // folder is selected.
  const folder = useSelectedFolder();
  const searching = query !== undefined;
  const actions = useChatActions();
  const { error, commands } = actions;
  // Clears the old error first, so that a banner from an earlier failure doesn't seem to belong to
  // the new chat.
  const startChat = () => {
    commands.setError("");
    setStartingChat(true);
  };
  return (
    <div className="list" data-testid="chats-sidebar" data-messaging-search={searching}>
      <header className="bar" hidden={searching}>
        {archive && (
          <IconButton
            icon={ArrowLeft}
            label={translate("chats.backToChats")}
            className="-ml-2"
            onClick={() => setArchive(false)}
          />
        )}
        <h2>{translate(archive ? "chats.list.archived" : "chats.list.title")}</h2>
        <NewChatMenu onNewChat={startChat} />
      </header>
      <ListSearchField query={query} onChange={setQuery} />
      {!searching && !archive && <FolderBar />}
      {error && <ErrorBanner text={error} onDismiss={() => commands.setError("")} />}
      {searching ? (
        <ListSearchResults query={query} onClose={() => setQuery(undefined)} />
      ) : (
        <ChatRows
          archive={archive}
          folder={archive ? undefined : folder}
          actions={commands}
          onError={commands.setError}
          onNewChat={startChat}
        />
      )}
      {!searching && !archive && <ArchiveButton onClick={() => setArchive(true)} />}
      <ChatActionsSheet actions={actions} onFolders={setFiledRoomId} />
      {filedRoomId && (
        <ChatFoldersSheet
          roomId={filedRoomId}
          onClose={() => setFiledRoomId(undefined)}
          onLateFailure={commands.setError}
        />
      )}
      {startingChat && <NewChat onClose={() => setStartingChat(false)} onError={commands.setError} />}
    </div>
  );
}

/**
 * The parent mounts this only for a non-empty text, and dismissing sets the error back to an empty
 * string.
 */
function ErrorBanner({ text, onDismiss }: { text: string; onDismiss: () => void }) {
  return (
    <div className="alert" role="alert">
      <p>{text}</p>
      <IconButton icon={X} label={translate("chats.list.dismissError")} onClick={onDismiss} />
    </div>
  );
}

function ArchiveButton({ onClick }: { onClick: () => void }) {
  // The selector returns a number and not the filtered array, which would be a new object on every
  // call and so never equal to the last.
  const count = useRoomsStore((state) => allRooms(state).filter((room) => room.isArchived).length);
  // With nothing archived there is no way into the archive. An archive already open stays open
  // when its last chat leaves, since that is state of the sidebar.
  if (count === 0) return null;
  return (
    <button type="button" className="archived" onClick={onClick}>
      <Archive className="icon s16" aria-hidden />
      {translate("chats.list.archivedCount", { count })}
    </button>
  );
}

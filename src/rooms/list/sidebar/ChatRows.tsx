import { Archive, MessageCircle } from "lucide-react";
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { allRooms, useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { useUnreadyTeamAgents } from "../../../model/teams/useUnreadyTeamAgents.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFolder } from "../../folders/chatFolders.ts";
import { FolderGoalsRow } from "../../folders/FolderGoalsRow.tsx";
import type { RowActions } from "../rows/ChatListRow.tsx";
import { LoadingRows, RowShape } from "../rows/LoadingRows.tsx";
import { NotesToSelfRow } from "../rows/NotesToSelfRow.tsx";
import { WaitingForYouRow } from "../rows/WaitingForYouRow.tsx";
import { arrangeRows, type ListView } from "./arrangeRows.ts";
import { RowsInSight } from "./RowsInSight.tsx";

interface ChatRowsProps extends ListView {
  folder?: ChatFolder;
  actions: RowActions;
  onError(text: string): void;
  onNewChat?(): void;
}

/** A phone shows the list anew after every chat; it stands where it was left. */
const chatListScrollTops = { chats: 0, archive: 0 };

/** The scrolling part of the chats' column. */
export function ChatRows(props: ChatRowsProps) {
  const view = props.archive ? "archive" : "chats";
  return <RowsOfView key={view} view={view} {...props} />;
}

function RowsOfView({
  view,
  archive,
  folder,
  actions,
  onError,
  onNewChat,
}: ChatRowsProps & { view: "chats" | "archive" }) {
  const all = useRoomsStore(allRooms);
  const ready = useRoomsStore((state) => state.built);
  const updating = useSessionStore((state) => state.syncUpdating);
  const unreadyAgents = useUnreadyTeamAgents();
  const entries = useMemo(
    () => arrangeRows(all, { archive, folder, unreadyAgents }),
    [all, archive, folder, unreadyAgents],
  );
  const hasRows = entries.length > 0;
  const offersNotes = !archive && !folder && !all.some((room) => room.isSelf);

  const scroller = useRef<HTMLDivElement>(null);
  const [startAt] = useState(chatListScrollTops[view]);
  const restored = useRef(startAt === 0);
  useLayoutEffect(() => {
    if (restored.current || !hasRows) return;
    restored.current = true;
    scroller.current?.scrollTo({ top: startAt });
  }, [hasRows, startAt]);

  return (
    <div
      ref={scroller}
      className="rows"
      data-testid="chat-list"
      aria-busy={!ready || updating}
      onScroll={({ currentTarget }) => rememberScrollTop(view, currentTarget.scrollTop)}
    >
      {ready && !archive && !folder && <WaitingForYouRow />}
      {folder && <FolderGoalsRow folder={folder} />}
      {/* Its place is held over the kept chats, or they would all move by one row just as the user picks one. */}
      {offersNotes && (ready ? <NotesToSelfRow onError={onError} /> : hasRows && <RowShape name={112} preview={168} />)}
      {hasRows && <RowsInSight entries={entries} scroller={scroller} startAt={startAt} actions={actions} />}
      {!hasRows && (ready ? <NoChats archive={archive} folder={folder} onNewChat={onNewChat} /> : <LoadingRows />)}
    </div>
  );
}

function rememberScrollTop(view: keyof typeof chatListScrollTops, top: number): void {
  chatListScrollTops[view] = top;
}

function NoChats({ archive, folder, onNewChat }: ListView & Pick<ChatRowsProps, "onNewChat">) {
  if (archive) {
    const [title, body] = [translate("chats.list.noArchivedTitle"), translate("chats.list.noArchivedBody")];
    return <EmptyState icon={Archive} title={title} description={body} />;
  }
  if (folder) {
    return (
      <p className="folder-empty" data-testid="text-folder-empty">
        {translate("chats.list.folderEmpty", { name: folder.name })}
      </p>
    );
  }
  return (
    <EmptyState
      icon={MessageCircle}
      title={translate("chats.empty.noneTitle")}
      description={translate("chats.list.noneBody")}
      action={onNewChat && { label: translate("chats.newChat.title"), onClick: onNewChat }}
    />
  );
}

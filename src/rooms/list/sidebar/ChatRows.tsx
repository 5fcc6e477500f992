/*
 * Draws the scrolling list of chats for the main view, a folder or the archive. Rooms from the
 * store pass through `arrangeRows`, get the special rows put in front, are held in place by
 * `useSteadyRows` while the pointer aims, and are drawn by `RowsInSight`. The scroll offset of
 * each view lives in a module variable, which outlasts the component: scroll events write it, a
 * mount starts from it, and `useSteadyRows` reads it. Without chats, an empty state or loading
 * rows take their place.
 */
import { Archive, MessageCircle } from "lucide-react";
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { useIsLooking } from "../../../model/cards/useIsLooking.ts";
import { useWaitingCards } from "../../../model/cards/useRequestCards.ts";
import { allRooms, useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { useUnreadyTeamAgents } from "../../../model/teams/useUnreadyTeamAgents.ts";
import { useTopicsNeedingMe } from "../../../model/topics/useTopics.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFolder } from "../../folders/chatFolders.ts";
import { FolderGoalsRow } from "../../folders/FolderGoalsRow.tsx";
import { countKeptWaiting } from "../kept/keptWaiting.ts";
import type { RowActions } from "../rows/ChatListRow.tsx";
import { LoadingRows, RowShape } from "../rows/LoadingRows.tsx";
import { NotesToSelfRow } from "../rows/NotesToSelfRow.tsx";
import { WaitingForYouRow } from "../rows/WaitingForYouRow.tsx";
import { arrangeRows, type ListEntry, type ListView, type SpecialRow } from "./arrangeRows.ts";
import { RowsInSight } from "./RowsInSight.tsx";
import { useAiming } from "./useAiming.ts";
import { useSteadyRows } from "./useSteadyRows.ts";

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
  // The key mounts the list anew when the view changes, so `startAt` and `restored` are taken
  // again for that view. Another folder keeps the component and its offset.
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
  const chats = useMemo(
    () => arrangeRows(all, { archive, folder, unreadyAgents }),
    [all, archive, folder, unreadyAgents],
  );
  // Counts chats alone: the row that offers notes can stand over the empty state.
  const hasRows = chats.length > 0;
  const cards = useWaitingCards();
  const me = useSessionStore((state) => state.userId);
  const topics = useTopicsNeedingMe(me);
  const isLooking = useIsLooking();
  const waitedBefore = useMemo(() => (isLooking ? countKeptWaiting(me) : 0), [isLooking, me]);
  // The live count can't fall below the one kept earlier while the user is looking: one card and
  // one topic with three kept give 3, with none kept 2.
  const waiting = Math.max(cards.length + topics.length, waitedBefore);

  // They have their places over the kept chats, or those would all move by one row just as the user picks one.
  const isMain = !archive && !folder && (ready || hasRows);
  const waits = isMain && waiting > 0;
  // Searches the rooms of all views, so an archived chat with oneself also takes the offer away.
  const offersNotes = isMain && !all.some((room) => room.isSelf);
  // `useSteadyRows` compares the entries by identity and sets state while rendering, so they must
  // stay the same array until something in them changes. A fresh array at each render would never
  // settle.
  const entries = useMemo(() => {
    const special: [SpecialRow, boolean][] = [
      ["waiting", waits],
      ["goals", folder !== undefined],
      ["notes", offersNotes],
    ];
    // Keeps the order of `special`: if something waits and notes are offered, the list begins with
    // waiting, notes, then the chats. "waiting" and "goals" never meet, as the first needs a list
    // without a folder.
    return [...special.flatMap(([row, isThere]): ListEntry[] => (isThere ? [{ row }] : [])), ...chats];
  }, [chats, waits, folder, offersNotes]);

  const scroller = useRef<HTMLDivElement>(null);
  const { aiming, handlers } = useAiming();
  const rows = useSteadyRows(entries, {
    listId: folder?.id ?? "",
    scroller,
    scrollTop: () => chatListScrollTops[view],
    held: aiming,
  });
  // Taken once at the mount; later scroll events change the stored offset but not this one.
  const [startAt] = useState(chatListScrollTops[view]);
  const restored = useRef(startAt === 0);
  useLayoutEffect(() => {
    // Scrolling waits for the first chats, since a list without its height would cut the offset
    // short. It happens once, before the browser paints, and an offset of 0 needs none of it.
    if (restored.current || !hasRows) return;
    restored.current = true;
    scroller.current?.scrollTo({ top: startAt });
  }, [hasRows, startAt]);

  const drawSpecial = (row: SpecialRow) => {
    if (row === "waiting") return <WaitingForYouRow count={waiting} cards={cards} topics={topics} />;
    if (row === "goals") return folder && <FolderGoalsRow folder={folder} />;
    // Until the rooms are built, a placeholder holds the place of the notes row.
    return ready ? <NotesToSelfRow onError={onError} /> : <RowShape name={112} preview={168} />;
  };
  return (
    <div
      ref={scroller}
      className="rows"
      data-testid="chat-list"
      aria-busy={!ready || updating}
      {...handlers}
      onScroll={({ currentTarget }) => {
        // This `onScroll` stands after the spread handlers and replaces theirs, so it has to call
        // that one itself.
        rememberScrollTop(view, currentTarget.scrollTop);
        handlers.onScroll();
      }}
    >
      {rows.length > 0 && <RowsInSight entries={rows} {...{ scroller, startAt, actions, drawSpecial }} />}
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

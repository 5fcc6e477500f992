/*
 * Lists the goals of a folder's chats in one column, each leading to its chat with the goal open.
 * The folder, the chats and the goals come from three stores and are joined while rendering, so a
 * change in one of them redraws the list. An invisible loader for each chat keeps its goals
 * current, and the hint for an empty list depends on whether the goals of all chats are known yet.
 */
import { Ellipsis } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { chatPath } from "../../app/links/chatPath.ts";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { BackToChats } from "../../app/ui/BackToChats.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { GOAL_STATUSES } from "../../model/goals/goalContent.ts";
import type { GoalRecord } from "../../model/goals/goalRecord.ts";
import { useGoalsStore } from "../../model/goals/goalsStore.ts";
import type { ChatListRoom } from "../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { recordsOf } from "../../model/threads/recordsByRoom.ts";
import type { ChatFolder } from "../../rooms/folders/chatFolders.ts";
import { FolderSheet } from "../../rooms/folders/FolderSheet.tsx";
import { useFoldersStore } from "../../rooms/folders/foldersStore.ts";
import { translate } from "../../text/translate.ts";
import { GoalStatusPill } from "./GoalStatusPill.tsx";
import { useRoomGoalsWatch } from "./reading/useRoomGoalsWatch.ts";

/** The goals of all chats of a folder. */
export function FolderGoalsPage({ folderId }: { folderId: string }) {
  // Undefined for a folder that isn't in the store, whether it was deleted or hasn't arrived.
  // `hasFolders` tells the two apart: the page says that the folder is deleted only once it is
  // true.
  const folder = useFoldersStore(({ folders }) => folders.find(({ id }) => id === folderId));
  // Until then a folder may only not be here yet.
  const hasFolders = useSessionStore((state) => state.cryptoReady);
  const phone = useIsMobileLayout();
  const swipeBack = useEdgeSwipeBack({ backRoute: "/chats", enabled: phone });
  return (
    <main ref={swipeBack} className="folder-goals" data-testid="folder-goals-page">
      <HeaderBar className={phone ? "pl-2" : undefined}>
        {phone && <BackToChats />}
        <h2 className="cut" data-testid="folder-title">
          {folder?.name ?? translate("chats.folders.folder")}
        </h2>
        {folder && <FolderMenu folder={folder} />}
      </HeaderBar>
      <div className="goals-panel">
        {folder && <FolderGoals folder={folder} />}
        {!folder && hasFolders && <p className="hint">{translate("chats.folders.deleted")}</p>}
      </div>
    </main>
  );
}

function FolderMenu({ folder }: { folder: ChatFolder }) {
  const [open, setOpen] = useState(false);
  const navigate = useNavigate();

  // The folder may have been deleted in the sheet. The store is read directly, since the `folder`
  // at hand is the one from the last render and would still be there.
  function close(): void {
    setOpen(false);
    if (!useFoldersStore.getState().folders.some(({ id }) => id === folder.id)) void navigate("/chats");
  }

  return (
    <>
      <IconButton
        icon={Ellipsis}
        className="push"
        label={translate("chats.folders.manageLabel")}
        onClick={() => setOpen(true)}
        data-testid="button-folder-menu"
      />
      {open && <FolderSheet folder={folder} onClose={close} />}
    </>
  );
}

interface GoalOfChat {
  chat: ChatListRoom;
  goal: GoalRecord;
}

function FolderGoals({ folder }: { folder: ChatFolder }) {
  const listed = useRoomsStore(({ rooms }) => rooms);
  // A room of the folder that isn't in the chat list drops out, so it gets neither a loader nor a
  // say in whether everything is known.
  const chats = folder.rooms.flatMap((roomId) => listed[roomId] ?? []);
  const byRoom = useGoalsStore((state) => state.byRoom);
  // True for a folder without chats, as `every` is on an empty list. Such a folder therefore shows
  // the text for no chats and doesn't seem to load forever.
  const allKnown = useGoalsStore(({ known }) => chats.every(({ roomId }) => known.has(roomId)));
  // Each goal is paired with its chat before sorting, because the order runs across all chats and
  // a row still needs the chat's name and id.
  const goals = chats
    .flatMap((chat) => [...recordsOf(byRoom, chat.roomId).values()].map((goal) => ({ chat, goal })))
    .toSorted(byStatusThenChange);
  return (
    <>
      {chats.map(({ roomId }) => (
        <RoomGoalsLoader key={roomId} roomId={roomId} />
      ))}
      {goals.length > 0 ? (
        <h3 className="caption">{translate("chats.folders.goalsCount", { count: goals.length })}</h3>
      ) : (
        <p className="hint" data-testid="text-folder-no-goals">
          {translate(`chats.folders.${allKnown ? (chats.length > 0 ? "noGoals" : "noChats") : "loadingGoals"}`)}
        </p>
      )}
      {goals.map((item) => (
        <FolderGoalRow key={item.goal.rootId} {...item} />
      ))}
    </>
  );
}

/** Keeps a room's goals current for as long as it is mounted. */
function RoomGoalsLoader({ roomId }: { roomId: string }) {
  // A component for each room, since a hook can't be called in a loop over a list that changes in
  // length. When a chat leaves the folder, its loader unmounts and the watch ends with it.
  useRoomGoalsWatch(roomId);
  return null;
}

function FolderGoalRow({ chat: { roomId, name }, goal }: GoalOfChat) {
  const navigate = useNavigate();
  function open(): void {
    // Set before the navigation, so that the chat finds its open goal as soon as it is shown.
    useGoalsStore.getState().openGoal(roomId, goal.rootId);
    void navigate(chatPath(roomId));
  }
  return (
    <div className="goal-row">
      <button type="button" onClick={open} data-testid="folder-goal-row">
        <span className="first">
          <b className="line-clamp-2">{goal.title}</b>
          <GoalStatusPill status={goal.status} />
        </span>
        <small className="cut">{name}</small>
      </button>
    </div>
  );
}

/** What is worked on comes first, and there what has changed last. */
function byStatusThenChange({ goal: one }: GoalOfChat, { goal: other }: GoalOfChat): number {
  // The status decides first, by its place in `GOAL_STATUSES`. Equal statuses give 0, and the time
  // of change decides: with changes at 200 and 100 the result is 100 - 200 = -100, which puts the
  // newer goal first.
  const order = GOAL_STATUSES.indexOf(one.status) - GOAL_STATUSES.indexOf(other.status);
  return order || other.changedAt - one.changedAt;
}

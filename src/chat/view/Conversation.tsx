/*
 * Puts an open chat together and holds what its parts share: the error text, what covers the
 * messages, the reply or edit under way, and the jumps. The files, the goals and the search lie
 * over the messages and the composer, which stay mounted but inert and so keep their state. Parts
 * that fail report through showError to one line below the header. At the foot an invitation comes
 * first, then the bar of a closed chat, and the composer only when neither applies.
 */
import { useCallback, useMemo, useRef, useState } from "react";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { FileDropOverlay } from "../../media/composer/attach/FileDropOverlay.tsx";
import { useReturnToWriting } from "../../media/composer/lastUsed.ts";
import { useFileDrop } from "../../media/composer/useFileDrop.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useLoadedMembers } from "../../model/people/useLoadedMembers.ts";
import { threadRootOfContent } from "../../model/threads/threadReplies.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import type { AttachHandIn } from "../../model/unsent/composed.ts";
import { translate } from "../../text/translate.ts";
import { loadOlderMessages } from "../room/history/loadOlderMessages.ts";
import type { ChatProgress } from "../room/openChat.ts";
import { ChatSearch } from "./ChatSearch.tsx";
import { ErrorLine } from "./ErrorLine.tsx";
import { FilesTab, FilesTabHeader } from "./FilesTab.tsx";
import { ChatComposer } from "./footer/ChatComposer.tsx";
import { ClosedChatBar } from "./footer/ClosedChatBar.tsx";
import { InvitationBar } from "./footer/InvitationBar.tsx";
import { GoalsTab } from "./GoalsTab.tsx";
import { GoalTab, GoalTabHeader } from "./GoalTab.tsx";
import { ChatHeader } from "./header/ChatHeader.tsx";
import { ChatMessages } from "./messages/ChatMessages.tsx";
import { useJumps } from "./messages/useJumps.ts";
import { RoomSettingsDrawer } from "./RoomSettingsDrawer.tsx";
import { useChatFacts } from "./useChatFacts.ts";
import { useClosed } from "./useClosed.ts";
import { useComposerTarget } from "./useComposerTarget.ts";
import { useCovers } from "./useCovers.ts";
import { useOpenedGoal } from "./useOpenedGoal.ts";
import { useReturnToChat } from "./useReturnToChat.ts";
import { useRowActions } from "./useRowActions.ts";
import { useSettingsPanel } from "./useSettingsPanel.ts";

/**
 * ChatView takes these and hands them on whole, adding only the progress. The side pane belongs to
 * the caller: the chat reads the two flags and asks for changes through the callbacks.
 */
export interface ChatViewProps {
  roomId: string;
  threadsOpen: boolean;
  topicsOpen: boolean;
  onToggleThreads(): void;
  onOpenTopics(): void;
  /** A thread has been made the open one, and wants its pane. */
  onOpenThreads(): void;
}

/** In search of a file, many messages are only passed by. */
const ROWS_PASSED_BY = 200;

/** An open chat: places its header, its messages and what stands below them. */
export function Conversation({ progress, ...props }: ChatViewProps & { progress: ChatProgress }) {
  const { roomId, threadsOpen, topicsOpen, onToggleThreads, onOpenTopics, onOpenThreads } = props;
  const facts = useChatFacts(roomId, progress.chat?.room);
  // After the rows: in a large room the members take longer than those.
  useLoadedMembers(progress.chat && !progress.attaching && !facts.invited ? roomId : undefined);
  const closed = useClosed(facts);
  const [error, showError] = useState("");
  const setSwipeArea = useEdgeSwipeBack({ backRoute: "/chats", enabled: useIsMobileLayout() });

  const covers = useCovers();
  const { tab, goalId, searching, showMessages, showGoal, openSearch } = covers;
  // A search can lie over any tab, so both are asked: the chat tab with a search open is covered
  // too.
  const covered = tab !== "chat" || searching;
  useReturnToWriting(roomId, covered);
  useReturnToChat(roomId, showMessages);

  const { open: showSettings, ...settings } = useSettingsPanel(roomId);
  // An old error goes first, since the settings report theirs through the same line.
  const openSettings = useCallback(() => {
    showError("");
    showSettings();
  }, [showSettings]);

  const openThread = useCallback(
    (rootId: string) => {
      // A root without a server's event ID is passed over silently: neither the store nor the pane
      // changes.
      if (!isServerEventId(rootId)) return;
      // Stored before the pane is asked for, so that the pane finds its thread already active when
      // it opens.
      useThreadsStore.getState().setActiveThread(rootId);
      onOpenThreads();
    },
    [onOpenThreads],
  );
  const paneOpen = threadsOpen || topicsOpen;
  const openGoal = useCallback(
    (rootId: string) => {
      // The goal always covers the chat, but its thread follows only into a side pane that is
      // already open, be it threads or topics. From a chat without a pane, just the goal opens.
      showGoal(rootId);
      if (paneOpen) openThread(rootId);
    },
    [showGoal, openThread, paneOpen],
  );
  useOpenedGoal(roomId, openGoal);
  const jumps = useJumps({ chat: progress.chat, openThread, showMessages, showError });

  const { chat, attaching } = progress;
  // Undefined while there is no chat or it is still attaching, so the files and the goal have
  // nothing to call yet. The memo keeps one function for as long as the chat and its attaching
  // stay the same.
  const loadOlder = useMemo(
    () => (chat && !attaching ? () => loadOlderMessages(chat, ROWS_PASSED_BY) : undefined),
    [chat, attaching],
  );

  const target = useComposerTarget(roomId);
  const rowActions = useRowActions(roomId, showError);
  // Closing a chat takes away replies and edits but leaves the threads open to reading. Reactions
  // depend on a fact of their own and not on closed.
  const actions = useMemo(
    () => ({
      ...rowActions,
      onReact: facts.takesReactions ? rowActions.onReact : undefined,
      onReply: closed ? undefined : target.reply,
      onEdit: closed ? undefined : target.edit,
      // A message within a thread opens that thread, and one outside becomes the root itself. If
      // $b names $a as its root, both $b and $a open $a.
      onThread: (row: TimelineEvent) => openThread(threadRootOfContent(row.content) ?? row.eventId),
    }),
    [rowActions, facts.takesReactions, closed, target.reply, target.edit, openThread],
  );

  // Passed down to the composer, and read only when files are dropped. A drop while it is null
  // does nothing.
  const attachRef = useRef<AttachHandIn>(null);
  // Files are taken only where a composer stands uncovered and writes something new. An edit
  // changes a message already sent, so a drop is refused for as long as it lasts.
  const takesFiles = !covered && !facts.invited && !target.editing && !closed;
  const drop = useFileDrop(takesFiles ? (files) => attachRef.current?.(files) : undefined);

  // False when no goal is open. Otherwise one object feeds both the header and the page, so the
  // two can't name different goals.
  const goal = goalId !== undefined && {
    roomId,
    rootId: goalId,
    onBack: covers.closeGoal,
    onOpenMessages: openThread,
  };

  return (
    <section className="chat" ref={setSwipeArea} {...drop.handlers} data-testid="conversation" data-room-id={roomId}>
      {!searching && tab === "files" && <FilesTabHeader onClose={showMessages} />}
      {!searching && goal && <GoalTabHeader {...goal} />}
      {!searching && tab !== "files" && !goal && (
        <ChatHeader
          roomId={roomId}
          facts={facts}
          tab={tab}
          threadsOpen={threadsOpen}
          topicsOpen={topicsOpen}
          onTab={covers.showTab}
          onToggleThreads={onToggleThreads}
          onOpenTopics={onOpenTopics}
          onSearch={openSearch}
          onSettings={openSettings}
        />
      )}
      <ErrorLine text={error} onClose={() => showError("")} />
      <div className="chat-column">
        {/* It stays under the search and the files, and with it the place in the list and what was written. */}
        <div className="contents" inert={covered}>
          <ChatMessages
            roomId={roomId}
            progress={progress}
            facts={facts}
            actions={actions}
            jumps={jumps}
            covered={covered}
          />
          {facts.invited ? (
            <InvitationBar roomId={roomId} showError={showError} />
          ) : closed ? (
            <ClosedChatBar roomId={roomId} closed={closed} facts={facts} showError={showError} />
          ) : (
            <ChatComposer roomId={roomId} target={target} attachRef={attachRef} />
          )}
        </div>
        <div className="contents" inert={searching}>
          {tab === "files" && (
            <FilesTab
              roomId={roomId}
              loadOlder={loadOlder}
              complete={chat?.historyExhausted ?? false}
              onClose={showMessages}
              showError={showError}
            />
          )}
          {tab === "goals" && !goal && <GoalsTab roomId={roomId} writable={!closed} onOpenGoal={openGoal} />}
          {goal && <GoalTab {...goal} loadOlder={loadOlder} onJump={jumps.jumpToAnywhere} showError={showError} />}
        </div>
        {searching && (
          <ChatSearch
            roomId={roomId}
            onClose={covers.closeSearch}
            onJumpToMessage={jumps.jumpTo}
            showError={showError}
          />
        )}
      </div>
      {drop.dragging && <FileDropOverlay label={translate("chats.view.dropFile", { name: facts.name })} />}
      {settings.isOpen && (
        <RoomSettingsDrawer
          key={settings.member}
          roomId={roomId}
          member={settings.member}
          onClose={settings.close}
          onSearch={openSearch}
          onMedia={() => covers.showTab("files")}
          showError={showError}
        />
      )}
    </section>
  );
}

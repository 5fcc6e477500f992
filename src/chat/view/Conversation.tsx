import { useCallback, useMemo, useRef, useState } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { FileDropOverlay } from "../../media/composer/attach/FileDropOverlay.tsx";
import type { AttachHandIn } from "../../media/composer/composed.ts";
import { useFileDrop } from "../../media/composer/useFileDrop.ts";
import { isServerEventId } from "../../messages/rows/isServerEventId.ts";
import { threadRootOfContent } from "../../notifications/threads/threadReplies.ts";
import { useIsUserIgnored } from "../../people/blocked/ignoredUsers.ts";
import { RoomSettingsDrawer } from "../../rooms/settings/RoomSettingsDrawer.tsx";
import { translate } from "../../text/translate.ts";
import type { ChatProgress } from "../room/openChat.ts";
import { useThreadsStore } from "../threads/threadsStore.ts";
import type { TimelineEvent } from "../timeline/timelineEvent.ts";
import { ChatSearch } from "./ChatSearch.tsx";
import { ErrorLine } from "./ErrorLine.tsx";
import { FilesTab, FilesTabHeader } from "./FilesTab.tsx";
import { BlockedChatBar } from "./footer/BlockedChatBar.tsx";
import { ChatComposer } from "./footer/ChatComposer.tsx";
import { InvitationBar } from "./footer/InvitationBar.tsx";
import { ChatHeader } from "./header/ChatHeader.tsx";
import { ChatMessages } from "./messages/ChatMessages.tsx";
import { useJumps } from "./messages/useJumps.ts";
import { useChatFacts } from "./useChatFacts.ts";
import { useComposerTarget } from "./useComposerTarget.ts";
import { useRowActions } from "./useRowActions.ts";
import { useSettingsPanel } from "./useSettingsPanel.ts";

export interface ChatViewProps {
  roomId: string;
  threadsOpen: boolean;
  onToggleThreads(): void;
  /** A thread has been made the open one, and wants its pane. */
  onOpenThreads(): void;
}

/** An open chat: places its header, its messages and what stands below them. */
export function Conversation({ progress, ...props }: ChatViewProps & { progress: ChatProgress }) {
  const { roomId, threadsOpen, onToggleThreads, onOpenThreads } = props;
  const facts = useChatFacts(roomId, progress.chat?.room);
  const blockedId = useIsUserIgnored(facts.partnerId) ? facts.partnerId : undefined;
  const [error, showError] = useState("");
  const setSwipeArea = useEdgeSwipeBack({ backRoute: "/chats", enabled: useIsMobileLayout() });

  /** What lies over the messages. */
  const [cover, setCover] = useState<"search" | "files">();
  const openSearch = useCallback(() => setCover("search"), []);
  const showMessages = useCallback(() => setCover(undefined), []);
  const covered = cover !== undefined;
  useCloseOnBack(covered, showMessages);

  const { open: showSettings, ...settings } = useSettingsPanel(roomId);
  const openSettings = useCallback(() => {
    showError("");
    showSettings();
  }, [showSettings]);

  const openThread = useCallback(
    (rootId: string) => {
      if (!isServerEventId(rootId)) return;
      useThreadsStore.getState().setActiveThread(rootId);
      onOpenThreads();
    },
    [onOpenThreads],
  );
  const jumps = useJumps({ chat: progress.chat, openThread, showMessages, showError });

  const target = useComposerTarget(roomId);
  const rowActions = useRowActions(roomId, showError);
  const actions = useMemo(
    () => ({
      ...rowActions,
      onReply: target.reply,
      onEdit: target.edit,
      onThread: (row: TimelineEvent) => openThread(threadRootOfContent(row.content) ?? row.eventId),
    }),
    [rowActions, target.reply, target.edit, openThread],
  );

  const attachRef = useRef<AttachHandIn>(null);
  const takesFiles = !covered && !facts.invited && !target.editing && !blockedId;
  const drop = useFileDrop(takesFiles ? (files) => attachRef.current?.(files) : undefined);

  return (
    <section className="chat" ref={setSwipeArea} {...drop.handlers} data-testid="conversation" data-room-id={roomId}>
      {cover === "files" && <FilesTabHeader onClose={showMessages} />}
      {!covered && (
        <ChatHeader
          roomId={roomId}
          facts={facts}
          threadsOpen={threadsOpen}
          onToggleThreads={onToggleThreads}
          onSearch={openSearch}
          onSettings={openSettings}
        />
      )}
      <ErrorLine text={error} />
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
          ) : blockedId ? (
            <BlockedChatBar userId={blockedId} showError={showError} />
          ) : (
            <ChatComposer roomId={roomId} target={target} attachRef={attachRef} />
          )}
        </div>
        {cover === "files" && (
          <FilesTab roomId={roomId} progress={progress} onClose={showMessages} showError={showError} />
        )}
        {cover === "search" && (
          <ChatSearch roomId={roomId} onClose={showMessages} onJumpToMessage={jumps.jumpTo} showError={showError} />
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
          onMedia={() => setCover("files")}
          showError={showError}
        />
      )}
    </section>
  );
}

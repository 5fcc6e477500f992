/*
 * Joins the message list to what depends on the reader's position. The Timeline reports whether it
 * is at the latest message, which row was seen last and which rows are in view; these reports feed
 * the read receipt, the link previews and the reader that loads history. ReadReceipt in turn hands
 * back an absence, which goes down to the Timeline. While a message named by the address is being
 * fetched, a skeleton covers the list.
 */
import { memo, useCallback, useEffect, useMemo, useState } from "react";
import { createStore } from "zustand";
import { useOpenSettings } from "../../../app/links/useOpenSettings.ts";
import type { MessageHandlers } from "../../../messages/bubble/bubbleProps.ts";
import { rememberSeenMessages, setRoomAtLatestForPreviews } from "../../../messages/linkPreviews/roomVisits.ts";
import type { LoadReason } from "../../../messages/list/scrolling/olderRows.ts";
import { Timeline } from "../../../messages/list/Timeline.tsx";
import type { Absence } from "../../../messages/unread/absence.ts";
import { useVisibleRows } from "../../../model/messages/useVisibleRows.ts";
import { PinnedBanner } from "../../pins/PinnedBanner.tsx";
import { usePinnedEventIds } from "../../pins/pinnedEventsStore.ts";
import { ReadReceipt } from "../../receipts/ReadReceipt.tsx";
import { loadOlderMessages } from "../../room/history/loadOlderMessages.ts";
import { followReader } from "../../room/jump/followReader.ts";
import { loadAround } from "../../room/jump/loadAround.ts";
import type { ChatProgress } from "../../room/openChat.ts";
import { TimelineSkeleton } from "../TimelineSkeleton.tsx";
import type { ChatFacts } from "../useChatFacts.ts";
import { Arrivals } from "./Arrivals.tsx";
import { InvitedHere } from "./InvitedHere.tsx";
import { TypingIndicator } from "./TypingIndicator.tsx";
import type { Jumps } from "./useJumps.ts";

interface ChatMessagesProps {
  roomId: string;
  progress: ChatProgress;
  facts: ChatFacts;
  actions: MessageHandlers & Required<Pick<MessageHandlers, "onPin">>;
  jumps: Jumps;
  /** Something lies over the messages: they aren't being read. */
  covered: boolean;
}

/**
 * The pinned message and the list of a chat, and what follows from where the user is in it. A side pane that opens doesn't
 * draw it anew: the list measures itself after each drawing, and the browser would lay out the whole chat once more.
 */
export const ChatMessages = memo(function ChatMessages({
  roomId,
  progress,
  facts,
  actions,
  jumps,
  covered,
}: ChatMessagesProps) {
  const { chat, attaching, filling, isLoadingMore } = progress;
  const rows = useVisibleRows(roomId);
  const pinnedEventIds = usePinnedEventIds(roomId);
  // True while the address names a message that isn't among the rows yet. It ends when that row
  // arrives, or when useJumps gives the target up, so a message that can't be found doesn't leave
  // the cover up for good.
  const opening = jumps.openingAt !== undefined && !rows.some(({ eventId }) => eventId === jumps.openingAt);

  // State and not a ref: setting it causes another drawing, in which ReadReceipt receives the
  // element.
  const [pane, setPane] = useState<HTMLElement | null>(null);
  // Also decides which row the reader is told to hold: the last one in view at the latest message,
  // else the first.
  const [atLatest, setAtLatest] = useState(true);
  // A store of its own, made once. The list writes to it while scrolling, and this component
  // doesn't subscribe, so the whole chat isn't drawn again for each row seen.
  const [lastSeenRow] = useState(() => createStore<string | null>(() => null));
  const [absence, setAbsence] = useState<Absence>();
  // ReadReceipt gets no room while the messages are covered, still opening, or only an invitation.
  const room = covered || opening || facts.invited ? undefined : chat?.room;
  useEffect(() => setRoomAtLatestForPreviews(roomId, atLatest), [roomId, atLatest]);
  // Without a dependency list this runs after each drawing, not only when the room changes.
  useEffect(() => rememberSeenMessages(roomId));

  const openSettings = useOpenSettings();
  const loadChatHistory = useCallback(() => openSettings("chat-history"), [openSettings]);
  const reader = useMemo(() => chat && followReader(chat), [chat]);
  // Progress changes for many reasons, such as loading flags; gaps are looked for only when the
  // repairs value differs from the one before.
  useEffect(
    () => chat?.progress.subscribe((now, before) => now.repairs !== before.repairs && reader?.lookForGaps()),
    [chat, reader],
  );
  // Resolves to whether older messages may remain. Without a chat there is no outcome, which
  // counts as "more", so the list doesn't take the history for finished. A failure is thrown, to
  // keep it apart from the end of the history.
  const loadMore = useCallback(
    async (reason: LoadReason) => {
      const load = reason === "scroll" ? reader?.loadOlder() : chat && loadOlderMessages(chat);
      const outcome = (await load) ?? "more";
      if (outcome === "failed") throw new Error("History didn't load");
      return outcome === "more";
    },
    [chat, reader],
  );

  return (
    <>
      <ReadReceipt
        roomId={roomId}
        room={room}
        pane={pane}
        atLatest={atLatest}
        lastSeenRow={lastSeenRow}
        onReturn={setAbsence}
      />
      {pinnedEventIds.length > 0 && (
        <PinnedBanner
          roomId={roomId}
          pinnedEventIds={pinnedEventIds}
          onUnpin={actions.onPin}
          onJumpToMessage={jumps.jumpToAnywhere}
        />
      )}
      <div className="chat-messages" ref={setPane}>
        {facts.invited && rows.length === 0 ? (
          <InvitedHere roomId={roomId} />
        ) : (
          <Timeline
            {...actions}
            events={rows}
            roomId={roomId}
            pinnedEventIds={pinnedEventIds}
            onLoadMore={facts.invited || jumps.openingAt ? undefined : loadMore}
            onLoadAround={async (eventId) => chat && loadAround(chat, eventId, true)}
            onLoadChatHistory={loadChatHistory}
            onJumpTo={jumps.jumpTo}
            onAtLatestChange={setAtLatest}
            onLastSeenChange={lastSeenRow.setState}
            onRowsInView={(firstId, lastId) => reader?.sees({ firstId, lastId, heldId: atLatest ? lastId : firstId })}
            isLoadingMore={isLoadingMore}
            showLoadingOlder={isLoadingMore && !filling}
            busy={attaching || isLoadingMore}
            covered={covered}
            absence={absence}
            footer={chat && <TypingIndicator room={chat.room} isGroup={!facts.isDirect} />}
          />
        )}
        {opening && (
          <div className="chat-cover" data-testid="chat-opening-at-message">
            <TimelineSkeleton />
          </div>
        )}
      </div>
      <Arrivals chat={chat} />
    </>
  );
});
